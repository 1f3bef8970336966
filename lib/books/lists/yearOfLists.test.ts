import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, addMonths } from '@/lib/base/days';
import { sumOf } from '@/lib/base/money';
import { readText } from '@/lib/device/files';
import { shared } from '@/lib/device/share.node';
import { newBill, saveBill } from '@/lib/money/papers/billForm';
import { NO_LINES } from '@/lib/money/papers/papers';
import { newReceipt, saveReceipt } from '@/lib/money/papers/receiptForm';
import { dayToTickOff, tickOff, type Payable } from '@/lib/money/tickOff';
import { setBusinessProfile } from '@/lib/store/money/business';
import { addInvoiceRec } from '@/lib/store/money/invoices';
import { readBillLists } from './billLists';
import type { MonthGroup } from './byMonth';
import { readInvoiceLists } from './invoiceLists';
import { shareInvoicesList, shareInvoicesPdf, sharePaidList, sharePaidPdf } from './monthDocuments';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

test.each(['standard', 'cash'] as const)(
  'of twelve months’ lists sent on the 2nd none lacks what was ticked off by then, and nothing is in two: %s',
  async (vatAccounting) => {
    await setBusinessProfile({ vatAccounting });
    const byBank: { kind: Payable; id: string; sum: number; paidOn: string }[] = [];
    const paid: { sum: number; paidOn: string }[] = [];
    const sent: number[] = [];

    for (let n = 0; n <= 12; n++) {
      const first = addMonths('2026-01-01', n);
      const lastMonth = addMonths(first, -1).slice(0, 7);
      const day = (at: number) => addDays(first, at - 1);
      const on = (at: number) => vi.setSystemTime(`${day(at)}T10:00Z`);

      // What the bank statement shows is ticked off, and the last month's lists go.
      on(2);
      for (const { kind, id, sum, paidOn } of byBank.filter((payment) => payment.paidOn.startsWith(lastMonth))) {
        const said = (await dayToTickOff(kind, id)) ?? paidOn;
        await tickOff(kind, id, said);
        paid.push({ sum, paidOn: said });
      }
      sent.push(...(await send(lastMonth, (await readBillLists()).months, sharePaidList, sharePaidPdf)));
      sent.push(...(await send(lastMonth, (await readInvoiceLists()).months, shareInvoicesList, shareInvoicesPdf)));
      const due = paid.filter((payment) => payment.paidOn < first).map(({ sum }) => sum);
      expect(sent.sort()).toEqual(due.sort());

      // The same feed each month; the others' bills and the farm's invoices are paid in the month after.
      const feed = ['fetched', 'paid by card', 'paid by bank'][n % 3];
      on(5);
      if (feed === 'fetched') await addReceipt(n ? { billId: null } : undefined); // at first there is no bill to ask about
      on(10);
      const bill = feed === 'fetched' ? '' : await addBill('Ridge Feeds', 120);
      on(20);
      if (feed === 'paid by card') await addReceipt({ billId: bill });
      if (feed === 'paid by bank') byBank.push({ kind: 'bill', id: bill, sum: 120, paidOn: day(28) });
      else paid.push({ sum: 120, paidOn: day(bill ? 20 : 5) });
      byBank.push({ kind: 'bill', id: await addBill('Hill Vets', 201 + n), sum: 201 + n, paidOn: day(50) });
      await addInvoiceRec({ id: `${n}`, number: `INV-${n}`, recipient: 'ned@b.example', total: 301 + n });
      byBank.push({ kind: 'invoice', id: `${n}`, sum: 301 + n, paidOn: day(60) });
    }
  },
);

const addBill = async (payee: string, sum: number) =>
  (await saveBill({ ...newBill(), payee, amount: `${sum}`, dueDate: '30 days' }, NO_LINES))!;

const addReceipt = (said?: { billId: string | null }) =>
  saveReceipt({ ...newReceipt(), supplier: 'Ridge Feeds', total: '120' }, NO_LINES, undefined, said);

type Share<Item> = (month: MonthGroup<Item>) => Promise<unknown>;

/** Sends a month as a list and as a PDF, which say the same, and gives the sums of the lines that are of its days. */
async function send<Item>(key: string, months: MonthGroup<Item>[], shareList: Share<Item>, sharePdf: Share<Item>) {
  const month = months.find((group) => group.key === key);
  if (!month) return [];
  await shareList(month);
  await sharePdf(month);
  const [list, pdf] = shared.slice(-2);
  const lines = list!.message!.matchAll(new RegExp(`^\\d\\d/${key.slice(5)}.*£([\\d.]+)$`, 'gm'));
  const sums = [...lines].map(([, sum]) => Number(sum));
  const onPdf = (await readText(pdf!.address!)).matchAll(/£([\d,.]+)<\/td>\s*<\/tr>/g);
  expect([...onPdf].map(([, sum]) => Number(sum!.replace(',', '')))).toEqual([...sums, sumOf(sums)]);
  return sums;
}
