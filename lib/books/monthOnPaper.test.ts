import { beforeEach, expect, test, vi } from 'vitest';
import { signInThere } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { outboxOf } from '@/dev/host/outbox';
import { onPhone } from '@/dev/onPhone';
import { todayIso } from '@/lib/base/days';
import { fmtMoney } from '@/lib/base/format';
import { readText } from '@/lib/device/files';
import { setOffline } from '@/lib/device/network.node';
import { shared } from '@/lib/device/share.node';
import { NotSent } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { invoiceSoFar, newInvoice } from '@/lib/money/invoice/invoiceForm';
import { blankLine, defaultPct, type InvoiceLineDraft } from '@/lib/money/invoice/invoiceLines';
import { numberInHand } from '@/lib/money/invoice/invoiceNumber';
import { onLine } from '@/lib/money/invoice/invoiceRates';
import { sendInvoice } from '@/lib/money/invoice/invoiceSending';
import { invoiceToSend } from '@/lib/money/invoice/invoiceToSend';
import { newBill, saveBill, whatBillLacks } from '@/lib/money/papers/billForm';
import { NO_LINES } from '@/lib/money/papers/papers';
import { newReceipt, saveReceipt, whatReceiptLacks } from '@/lib/money/papers/receiptForm';
import { dayToTickOff, tickOff, type Payable } from '@/lib/money/tickOff';
import { farmBooks } from '@/lib/money/totals/books';
import { addJobRate, listJobRates } from '@/lib/store/land/jobRates';
import { getBusinessDetails, setBusinessDetails, setBusinessProfile } from '@/lib/store/money/business';
import { listInvoices } from '@/lib/store/money/invoices';
import { sendToAccountant } from './forAccountant';
import { readBillLists } from './lists/billLists';
import { readInvoiceLists } from './lists/invoiceLists';
import { shareInvoicesPdf, sharePaidList, sharePaidPdf } from './lists/monthDocuments';
import { draftReturn, obligations, submitReturn } from './vat/returns';

/**
 * December 2026 of a small VAT-registered farm, worked out on paper. All that shows the month must say the same.
 *
 *                                                  total      VAT       net   paid
 *   INV-0001 to R. Beavan: baling               1,200.00   200.00  1,000.00   22 Dec
 *   INV-0002 to M. Preece: 10 h hedge cutting,    300.00     0.00    300.00    4 Jan
 *            a job that was saved without VAT
 *   ------------------------------------------------------------------------
 *   Sold                                        1,500.00   200.00  1,300.00
 *
 *   Teme Tractors, bill of 5 Dec                1,200.00   200.00  1,000.00   12 Dec
 *   Teme Tractors, receipt for that bill       (1,200.00) (200.00)            12 Dec
 *   Border Feeds, credit note of 15 Dec          −120.00   −20.00   −100.00   28 Dec
 *   Hill Vets, bill of 20 Dec                     240.00    40.00    200.00   30 Dec
 *   ------------------------------------------------------------------------
 *   Bought                                      1,320.00   220.00  1,100.00
 *
 *   Profit, 1,300.00 − 1,100.00                                      200.00
 *
 * The vets' bill was typed in on 8 January. The VAT return for October to December had gone the day before, so its 40.00
 * are in the next one. Where VAT counts when the money moves, that one has Preece's 300.00 too.
 *
 *                        on the papers' dates       when the money moves
 *                        Oct–Dec    Jan–Mar         Oct–Dec    Jan–Mar
 *   box 1, VAT charged    200.00       0.00          200.00       0.00
 *   box 4, VAT reclaimed  180.00      40.00          180.00      40.00
 *   box 6, sales            1300          0            1000        300
 *   box 7, purchases         900        200             900        200
 */
const RETURNS = {
  standard: [
    [200, 180, 1300, 900],
    [0, 40, 0, 200],
  ],
  cash: [
    [200, 180, 1000, 900],
    [0, 40, 300, 200],
  ],
};

/**
 * What the accountant hears was paid in each month, with its VAT. Only where VAT counts when the money moves is the farmer
 * asked for that day; else it is the one on which he ticks a paper off, unless that has a receipt.
 */
const PAID = {
  standard: {
    bought: { 'January 2027': [120, 20], 'December 2026': [1200, 200] },
    sold: { 'January 2027': 1500 },
  },
  cash: {
    bought: { 'December 2026': [1320, 220] },
    sold: { 'January 2027': 300, 'December 2026': 1200 },
  },
};

freshFarm();
const host = freshHost();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: on('2026-12-01') });
  return () => vi.useRealTimers();
});

const on = (day: string) => new Date(`${day}T10:00Z`);
const goTo = (day: string) => vi.setSystemTime(on(day));
const partner = <T>(work: () => Promise<T>) => onPhone('partner', work);

/** An invoice with one line, as the wizard makes it. */
function invoice(name: string, line: Partial<InvoiceLineDraft>) {
  const lines = [{ ...blankLine(defaultPct('registered')), ...line }];
  const books = { category: 'contracting', enterprise: '' } as const;
  const answers = { ...newInvoice(), name, email: 'office@farm.example', lines, books };
  const soFar = invoiceSoFar(answers, { scheme: 'registered', customers: [], invoices: [] });
  const made = { answers, soFar, scheme: 'registered' } as const;
  const hand = numberInHand();
  return {
    look: () => hand.look(),
    send: async () => sendInvoice(invoiceToSend(made, await getBusinessDetails(), await hand.take(), todayIso())),
  };
}

async function bill(typed: Partial<ReturnType<typeof newBill>>) {
  const answers = { ...newBill(), dueDate: '31/01/2027', ...typed };
  expect(whatBillLacks(answers, true)).toBeNull();
  return (await saveBill(answers, NO_LINES))!;
}

/** Ticks a paper off today; who goes by the day on which money moves is asked for that, where it isn't known. */
const paid = async (kind: Payable, id: string, day: string) => tickOff(kind, id, (await dayToTickOff(kind, id)) ?? day);

/** Two phones each make an invoice without signal, look at it and try to send it; both go once the signal returns. */
async function sendInvoices() {
  setOffline(true);
  host.fault = () => 'lost';
  const make = async (...about: Parameters<typeof invoice>) => {
    const made = invoice(...about);
    expect(await made.look()).toBe('INV-0001');
    await expect(made.send()).rejects.toThrow(NotSent);
    return made.send;
  };
  const sendMine = await make('R. Beavan', { description: 'Baling', amount: '1000' });
  const sendTheirs = await partner(async () => {
    const [hedges] = await listJobRates();
    return make('M. Preece', onLine(hedges!, 10, 'registered'));
  });
  setOffline(false);
  host.fault = () => undefined;
  await sendMine();
  await partner(async () => {
    await sendTheirs();
    await syncNow();
  });
  await syncNow();
  expect(outboxOf(host)).toMatchObject([
    { subject: 'Invoice INV-0001 from Hill Farm', body: expect.stringContaining('To pay: £1,200.00') },
    { subject: 'Invoice INV-0002 from Hill Farm', body: expect.stringContaining('To pay: £300.00') },
  ]);
  return (await listInvoices()).sort((a, b) => (a.number < b.number ? -1 : 1)).map(({ id }) => id);
}

/** Sends the VAT return that is due next, and gives its boxes 1, 4, 6 and 7. */
async function sendReturn() {
  const [period] = await obligations();
  const { vat } = await draftReturn(period!);
  await submitReturn({ ...period!, owed: vat.owed });
  const { vatDueSales, vatReclaimedCurrPeriod, totalValueSalesExVAT, totalValuePurchasesExVAT } = vat.boxes;
  return [vatDueSales, vatReclaimedCurrPeriod, totalValueSalesExVAT, totalValuePurchasesExVAT];
}

test.each(['standard', 'cash'] as const)('a month comes to what it does on paper: %s', async (vatAccounting) => {
  await setBusinessDetails({ tradingName: 'Hill Farm', vatNumber: 'GB 980 7806 84' });
  await setBusinessProfile({ vatAccounting });
  await addJobRate({ description: 'Hedge cutting', rate: 30, unit: 'hour', vatRate: null });
  const farm = await createFarmBackup('Hill Farm');
  await partner(() => joinFarm(farm));

  goTo('2026-12-05');
  const tractors = { category: 'repairs', vat: '200' };
  const repair = await bill({ ...tractors, payee: 'Teme Tractors Ltd', amount: '1,200' });
  goTo('2026-12-10');
  const [beavan, preece] = await sendInvoices();
  goTo('2026-12-12');
  const receipt = { ...newReceipt(), ...tractors, supplier: 'Teme Tractors', total: '1200.00' };
  expect(whatReceiptLacks(receipt)).toBeNull();
  await saveReceipt(receipt, NO_LINES);
  goTo('2026-12-15');
  const credit = await bill({ payee: 'Border Feeds', amount: '-120', vat: '20', category: 'feed' });
  goTo('2027-01-04');
  await paid('invoice', beavan!, '2026-12-22');
  await paid('invoice', preece!, '2027-01-04');
  await paid('bill', credit, '2026-12-28');
  await paid('bill', repair, 'on the receipt’s day');

  goTo('2027-01-07');
  await syncNow();
  await signInThere();
  const first = await sendReturn();
  goTo('2027-01-08');
  const vets = await bill({ payee: 'Hill Vets', amount: '240', vat: '40', category: 'vet', billedOn: '2026-12-20' });
  await paid('bill', vets, '2026-12-30');
  goTo('2027-04-02');
  expect([first, await sendReturn()]).toEqual(RETURNS[vatAccounting]);

  await checkMonth(PAID[vatAccounting]);
  await partner(async () => {
    await syncNow();
    await checkMonth(PAID[vatAccounting]);
  });
});

/** Holds the books, the paid lists and all that the accountant gets of the month against the paper. */
async function checkMonth(paid: (typeof PAID)['standard' | 'cash']) {
  const books = await farmBooks('2026-12-01', '2026-12-31');
  expect(books).toMatchObject({ incomeTotal: 1300, costsTotal: 1100, profit: 200 });
  await sendToAccountant(books);
  const csv = await readText(shared.at(-1)!.address!);
  expect(csv.match(/^.*(TOTAL|Profit",).*$/gm)).toEqual([
    '"Income","TOTAL","1300.00"',
    '"Costs","TOTAL","1100.00"',
    '"Profit","","200.00"',
  ]);

  const bought = (await readBillLists()).months;
  expect(bought.map(({ label }) => label)).toEqual(Object.keys(paid.bought));
  for (const [i, [total, vat]] of Object.values(paid.bought).entries()) {
    await sharePaidList(bought[i]!);
    expect(shared.at(-1)!.message).toMatch(new RegExp(`Total {2}£${total}.00\nVAT {4}£${vat}.00$`));
    await sharePaidPdf(bought[i]!);
    expect(await sumsOnPdf()).toEqual(['Total', `£${vat}.00`, `£${total}.00`]);
  }

  const sold = (await readInvoiceLists()).months;
  expect(Object.fromEntries(sold.map(({ label, total }) => [label, total]))).toEqual(paid.sold);
  await shareInvoicesPdf(sold[0]!);
  expect(await sumsOnPdf()).toEqual(['Total', fmtMoney(sold[0]!.total)]);
}

/** The last row of the table on the PDF that was shared last. */
async function sumsOnPdf() {
  const page = await readText(shared.at(-1)!.address!);
  const [row = ''] = page.match(/<tr class="total">[^]*?<\/tr>/) ?? [];
  return [...row.matchAll(/<td[^>]*>([^<]*)/g)].map(([, text]) => text);
}
