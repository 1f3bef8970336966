import { router, useLocalSearchParams } from 'expo-router';
import { fmtMoney } from '@/lib/base/format';
import { tell } from '@/lib/device/dialogs';
import type { InvoiceAnswers } from '@/lib/money/invoice/invoiceForm';
import { hasGone, invoiceUnderWay, type OutgoingInvoice } from '@/lib/money/invoice/invoiceSending';
import { copyOf, draftedInvoice } from '@/lib/money/invoice/invoiceToSend';
import { getInvoice } from '@/lib/store/money/invoices';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Steps } from '@/ui/kit/Steps';
import { invoiceSteps } from '@/ui/money/invoice/invoiceSteps';
import { checkStep, keptStep } from '@/ui/money/invoice/sendSteps';
import { useInvoice } from '@/ui/money/invoice/useInvoice';
import { useSending } from '@/ui/money/invoice/useSending';
import { useOnReturn } from '@/ui/useRecords';

type Params = { copy?: string; draft?: string; step?: string };

/** An invoice that the service host sends to the customer; it may begin as a copy of another, or as a draft. */
export default function Invoice() {
  const { copy = '', draft, step } = useLocalSearchParams<Params>();
  const copied = useOnReturn(getInvoice, copy);
  if (!copied.loaded)
    return (
      <Screen>
        <Missing {...copied} />
      </Screen>
    );
  const start = copied.data ? copyOf(copied.data) : draftedInvoice(copy ? undefined : draft);
  return <Wizard key={`${copy} ${draft}`} start={start} startAt={Math.max(0, parseInt(step ?? '', 10) || 0)} />;
}

function Wizard({ start, startAt }: { start: InvoiceAnswers; startAt: number }) {
  const underWay = useOnReturn(invoiceUnderWay); // not while one is being sent
  const invoice = useInvoice(start);
  const sending = useSending(invoice, underWay);
  const { kept } = sending;
  const { total } = invoice.soFar;
  if (!underWay.loaded)
    return (
      <Screen>
        <Missing {...underWay} />
      </Screen>
    );

  const tellSent = async (sent: { number: string; total: number }) => {
    const words = `Invoice ${sent.number} for ${fmtMoney(sent.total)} is away.`;
    await tell('Sent', words, 'Done');
    router.back();
  };
  return (
    <Steps
      steps={kept ? [keptStep(kept, sending)] : [...invoiceSteps(invoice), checkStep(invoice, sending)]}
      startAt={startAt}
      confirm={sending.isWhole}
      onSave={sending.send}
      onSaved={tellSent}
      saveTitle={titleOf(kept, total)}
    />
  );
}

function titleOf(kept: OutgoingInvoice | null, total: number) {
  if (kept) return hasGone(kept) ? 'Save it' : 'Send it again';
  return total > 0 ? `Send it — ${fmtMoney(total)}` : 'Send it';
}
