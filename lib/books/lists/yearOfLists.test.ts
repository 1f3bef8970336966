import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, addMonths } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import { readText } from '@/lib/device/files';
import { shared } from '@/lib/device/share.node';
import { newBill, saveBill } from '@/lib/money/papers/billForm';
import { NO_LINES } from '@/lib/money/papers/papers';
import { billItPays, newReceipt, saveReceipt } from '@/lib/money/papers/receiptForm';
import { dayToTickOff, tickOff, type Payable } from '@/lib/money/tickOff';
import { setBusinessProfile } from '@/lib/store/money/business';
import { addInvoiceRec } from '@/lib/store/money/invoices';
import { readBillLists } from './billLists';
import { readInvoiceLists } from './invoiceLists';
import { shareInvoicesList, shareInvoicesPdf, sharePaidList, sharePaidPdf } from './monthDocuments';

/**
 * A year of lists for the accountant. They go on the 2nd, for the month before, once the farmer has ticked off what his bank
 * statement shows.
 */

type Cost = {
  who: string;
  sum: number;
  /** The day on the bill, and when he puts it in where that is later. */
  bill?: string;
  found?: string;
  /** When it was paid: by card, with a receipt, or by bank. */
  card?: string;
  bank?: string;
};

/** The same feed each month, fetched or delivered. */
const FEED: Omit<Cost, 'who' | 'sum'>[] = [
  { card: '2026-01-05' },
  { bill: '2026-02-10', card: '2026-02-20' },
  { bill: '2026-03-10', bank: '2026-03-28' },
  { card: '2026-04-05' },
  { bill: '2026-05-10', card: '2026-05-20' },
  { bill: '2026-06-10', bank: '2026-08-28', found: '2026-08-15' },
  { bill: '2026-07-10', card: '2026-07-20' },
  { bill: '2026-08-10', bank: '2026-08-28' },
  { card: '2026-09-05' },
  { bill: '2026-10-10', card: '2026-10-20' },
];
const monthly = FEED.map((_, month) => addMonths('2026-01-20', month));
const COSTS: Cost[] = [
  ...FEED.map((paid) => ({ who: 'Ridge Feeds', sum: 120, ...paid })),
  ...monthly.map((bill, i) => ({ who: 'Hill Vets', sum: 201 + i, bill, bank: addDays(bill, 30) })),
];
const INVOICES = monthly.map((sent, i) => ({ id: `INV-${i}`, total: 301 + i, sent, bank: addDays(sent, 40) }));

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

test.each(['standard', 'cash'] as const)(
  'of twelve months’ lists sent on the 2nd none lacks what was ticked off by then, and nothing is in two: %s',
  async (vatAccounting) => {
    await setBusinessProfile({ vatAccounting });
    const [costs, invoices]: number[][] = [[], []];
    const toTickOff: { kind: Payable; id: string; bank: string }[] = [];
    for (let day = '2026-01-03'; day <= '2027-01-02'; day = addDays(day, 1)) {
      vi.setSystemTime(`${day}T10:00Z`);
      for (const cost of COSTS) {
        if ((cost.found ?? cost.bill) === day) {
          const id = await addBill(cost);
          if (cost.bank) toTickOff.push({ kind: 'bill', id, bank: cost.bank });
        }
        if (cost.card === day) await addReceipt(cost);
      }
      for (const { id, total, sent, bank } of INVOICES)
        if (sent === day) {
          await addInvoiceRec({ id, number: id, recipient: 'ned@b.example', total });
          toTickOff.push({ kind: 'invoice', id, bank });
        }
      if (!day.endsWith('-02')) continue;

      for (const { kind, id, bank } of toTickOff)
        if (bank < day) await tickOff(kind, id, (await dayToTickOff(kind, id)) ?? bank);
      costs!.push(...(await sendCosts(addMonths(day, -1).slice(0, 7))));
      invoices!.push(...(await sendInvoices(addMonths(day, -1).slice(0, 7))));
    }
    expect(costs!.sort()).toEqual(COSTS.map(({ sum }) => sum).sort());
    expect(invoices!.sort()).toEqual(INVOICES.map(({ total }) => total).sort());
  },
);

async function addBill({ who, sum, bill: billedOn = '' }: Cost) {
  const bill = { ...newBill(), payee: who, amount: String(sum), billedOn, dueDate: fmtDate(addDays(billedOn, 30)) };
  return (await saveBill(bill, NO_LINES))!;
}

/** Files a receipt. Where it looks like a bill's, the farmer says whether it is. */
async function addReceipt({ who, sum, bill }: Cost) {
  const receipt = { ...newReceipt(), supplier: who, total: String(sum) };
  const asked = await billItPays(receipt);
  await saveReceipt(receipt, NO_LINES, undefined, asked && { billId: bill ? asked.id : null });
}

/** Sends a month's bills and receipts as a list and as a PDF, and gives the sums in them. */
async function sendCosts(key: string) {
  const month = (await readBillLists()).months.find((group) => group.key === key);
  if (!month) return [];
  await sharePaidList(month);
  await sharePaidPdf(month);
  return sumsSent();
}

/** The same with the invoices that were paid. */
async function sendInvoices(key: string) {
  const month = (await readInvoiceLists()).months.find((group) => group.key === key);
  if (!month) return [];
  await shareInvoicesList(month);
  await shareInvoicesPdf(month);
  return sumsSent();
}

/** The sums of the lines in the list and the PDF that went last, which say the same. */
async function sumsSent() {
  const [list, pdf] = shared.slice(-2);
  const sums = [...list!.message!.matchAll(/^\d\d\/\d\d.*£([\d.]+)$/gm)].map(([, sum]) => Number(sum));
  const page = await readText(pdf!.address!);
  const onPdf = [...page.matchAll(/£([\d,.]+)<\/td>\s*<\/tr>/g)].map(([, sum]) => Number(sum!.replace(',', '')));
  expect(onPdf).toEqual([...sums, sumOf(sums)]);
  return sums;
}
