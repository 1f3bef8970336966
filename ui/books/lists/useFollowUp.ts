import { router } from 'expo-router';
import { notThere, paperKey, sendPaper, underway } from '@/lib/books/ledger/papersSent';
import { chase, sendAgain } from '@/lib/books/lists/followUp';
import { choose, tell } from '@/lib/device/dialogs';
import { referralMomentOnce } from '@/lib/link/farm/referrals';
import { customerOf, type InvoiceRecord } from '@/lib/store/money/invoices';
import { connectedLedgers, PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { useMaking } from '@/ui/useMaking';
import { askDeleteInvoice } from './askDelete';
import type { useTickOff } from './useTickOff';

const NOT_NOW = { label: 'Not now', style: 'cancel' } as const;
const AGAIN = 'Send it again';

/**
 * What can be done about an unpaid invoice. What goes out runs on while the farmer does something else, and can't be
 * started a second time meanwhile.
 */
export function useFollowUp(markPaid: ReturnType<typeof useTickOff>['markPaid']) {
  const again = useMaking<string>("Didn't send");
  const chasing = useMaking<string>("Didn't send");

  const askAgain = async (invoice: InvoiceRecord) => {
    const { id, number, recipient } = invoice;
    const about = `The same invoice goes to ${recipient}, with the same PDF.`;
    if ((await choose(`Send ${number} again?`, about, [NOT_NOW, AGAIN])) === AGAIN)
      void again.make(id, async () => tell(...(await sendAgain(invoice))));
  };

  const settle = async (invoice: InvoiceRecord) => {
    const { id, total: sum } = invoice;
    if (!(await markPaid('invoice', { id, who: customerOf(invoice), sum }))) return;
    if (!(await referralMomentOnce('invoice-paid').catch(() => false))) return;
    const question = 'Know a farm that would want their paperwork this easy?';
    if ((await choose('Paid ✓', question, [NOT_NOW, 'Share my link'])) === 'Share my link') router.push('/referrals');
  };

  const moreFor = async (invoice: InvoiceRecord) => {
    const { id, number, docPath, items } = invoice;
    const ledger = (await connectedLedgers().catch(() => []))[0]?.provider;
    const actions = new Map<string, () => unknown>([['Mark it paid', () => settle(invoice)]]);
    const offer = (isRunning: boolean, label: string, running: string, act: () => unknown) =>
      isRunning ? actions.set(running, () => {}) : actions.set(label, act);
    if (docPath || items) offer(again.busy === id, AGAIN, 'Sending…', () => askAgain(invoice));
    offer(chasing.busy === id, 'Chase it', 'Chasing…', () => {
      void chasing.make(id, async () => tell(...(await chase(invoice))));
    });
    if (ledger) {
      const label = PROVIDER_LABEL[ledger];
      offer(underway.get().has(paperKey('invoice', id)), `Send to ${label}`, `Sending to ${label}…`, () => {
        void book(ledger, id);
      });
    }
    const pressed = await choose(`${number} — ${customerOf(invoice)}`, '', [
      ...actions.keys(),
      { label: 'Delete', style: 'destructive' },
      { label: 'Cancel', style: 'cancel' },
    ]);
    await (pressed === 'Delete' ? askDeleteInvoice(invoice) : actions.get(pressed)?.());
  };
  return { sendingAgain: again.busy, moreFor };
}

async function book(provider: LedgerProvider, invoiceId: string) {
  const result = await sendPaper(provider, 'invoice', invoiceId);
  await (result.ok ? tell(`In ${PROVIDER_LABEL[provider]}`) : tell(...notThere(provider, result)));
}
