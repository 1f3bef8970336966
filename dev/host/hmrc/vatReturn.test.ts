import { expect, it } from 'vitest';
import { lateWords } from '@/lib/books/vat/vatWords';
import { vatTimes } from '@/lib/store/money/vatAndYearEnd';
import type { Row, Synced } from '@/lib/store/schema';
import type { ToldReturn } from './toldReturns';
import type { VatBooks } from './vatPapers';
import { vatReturn } from './vatReturn';

const rows = <T extends Synced>(_: T, ...given: Partial<Row<T>>[]) =>
  given.map((row, i) => ({ id: `${i + 1}`, createdAt: '2026-06-01T08:00:00.000Z', vat: null, ...row })) as Row<T>[];

/** A farm's January to March 2026, with a bill from before and an invoice from after it. */
const BOOKS: Omit<VatBooks, 'accounting'> = {
  registered: vatTimes({ scheme: 'registered' }),
  invoices: rows(
    'invoices',
    { customerName: 'Hill Top', total: 480, vat: 80, sentAt: '2026-02-10', paid: 1, paidOn: '2026-03-05' },
    { recipient: 'The Grange', total: 148.14, vat: 24.69, sentAt: '2026-03-31', paid: 0 },
    { recipient: 'The Grange', total: 600, vat: 100, sentAt: '2026-04-01', paid: 0 },
  ),
  moneyIn: rows(
    'money_in',
    { payer: 'Market', gross: 5000, deductions: 150.25, category: 'livestockSales', receivedOn: '2026-03-03' },
    { payer: 'Rural Payments', gross: 2345.67, category: 'schemes', receivedOn: '2026-03-01' },
  ),
  bills: rows(
    'bills',
    { payee: 'Marches Vets', amount: 120, vat: 20, billedOn: '2025-12-20', paid: 1, paidOn: '2026-01-05' },
    { payee: 'Arrow Fuels', amount: 913.2, vat: 43.49, billedOn: '2026-01-20', paid: 1, paidOn: '2026-02-15' },
    { payee: 'Border Feeds', amount: 1184.5, vat: 0, billedOn: '2026-03-31', paid: 1, paidOn: '2026-04-15' },
  ),
  receipts: rows(
    'receipts',
    { supplier: 'Marches Vets', total: 120, vat: 20, spentAt: '2026-01-05' }, // these two paid bills
    { supplier: 'Arrow Fuels Ltd', total: 913.2, vat: 43.49, spentAt: '2026-02-15' },
    { supplier: 'Teme Tractors', total: 60, vat: 10, spentAt: '2026-01-05' },
    { supplier: 'J. Pugh', total: 200, category: 'wages', spentAt: '2026-01-05' },
  ),
};

const quarter = (books: Partial<VatBooks>) =>
  vatReturn({ accounting: 'standard', ...BOOKS, ...books }, '2026-01-01', '2026-03-31');

/** The nine boxes in their order, and what is owed. */
const figures = (books: Partial<VatBooks>) => {
  const { boxes, owed } = quarter(books);
  return [...Object.values(boxes), owed];
};

it('fills in the nine boxes', () => {
  expect({
    'on their own days': figures({}),
    'on the days they were paid': figures({ accounting: 'cash' }),
  }).toEqual({
    'on their own days': [104.69, 0, 104.69, 53.49, 51.2, 5523, 2254, 0, 0, 51.2],
    'on the days they were paid': [80, 0, 80, 73.49, 6.51, 5400, 1169, 0, 0, 6.51],
  });
});

it('lists what is behind the boxes', () => {
  const { sales, purchases, notes } = quarter({});
  const lines = [...sales, ...purchases].map(({ date, who, net, vat }) => [date, who, net, vat]);
  expect(lines).toEqual([
    ['2026-02-10', 'Hill Top', 400, 80],
    ['2026-03-03', 'Market', 5000, 0],
    ['2026-03-31', 'The Grange', 123.45, 24.69],
    ['2026-01-05', 'Teme Tractors', 50, 10],
    ['2026-01-20', 'Arrow Fuels', 869.71, 43.49],
    ['2026-03-03', 'Market', 150.25, 0],
    ['2026-03-31', 'Border Feeds', 1184.5, 0],
  ]);
  expect(notes).toEqual({ outsideScope: 2345.67, marketDeductions: 150.25 });
});

it('counts whatever has VAT, whatever it is filed under', () => {
  const day = '2026-02-01';
  const { boxes, notes } = quarter({
    invoices: rows('invoices', { recipient: 'DEFRA', total: 1200, vat: 200, category: 'compensation', sentAt: day }),
    moneyIn: rows(
      'money_in',
      { gross: 600, vat: 100, deductions: 12, category: 'schemes', receivedOn: day },
      { gross: 50, category: 'schemes', receivedOn: day },
    ),
    bills: rows('bills', { payee: 'Relief Milkers', amount: 360, vat: 60, category: 'wages', billedOn: day }),
    receipts: rows('receipts', { supplier: 'J. Pugh', total: 200, vat: 0, category: 'wages', spentAt: day }),
  });
  expect([boxes.vatDueSales, boxes.vatReclaimedCurrPeriod]).toEqual([300, 60]);
  expect([boxes.totalValueSalesExVAT, boxes.totalValuePurchasesExVAT, notes.outsideScope]).toEqual([1500, 312, 50]);
});

it('owes nothing, and is owed, where more was bought than sold', () => {
  const { boxes, owed } = quarter({ invoices: [], moneyIn: [] });
  expect([boxes.netVatDue, owed]).toEqual([53.49, -53.49]);
});

it('claims the VAT of a bill on the day of its receipt, before and after the farmer ticks it off', () => {
  const bill = { payee: 'Hill Vets', amount: 120, vat: 20, billedOn: '2026-02-01' };
  const receipts = rows('receipts', { supplier: 'Hill Vets', total: 120, vat: 20, spentAt: '2026-03-30' });
  const claimed = (ticked: Partial<Row<'bills'>>) => {
    const books = { ...BOOKS, accounting: 'cash', receipts };
    const ofPeriod = (start: string, end: string) => {
      const { boxes, holes } = vatReturn({ ...books, bills: rows('bills', { ...bill, ...ticked }) }, start, end);
      return [boxes.vatReclaimedCurrPeriod, holes.paidNoDate.length];
    };
    return [ofPeriod('2026-01-01', '2026-03-31'), ofPeriod('2026-04-01', '2026-06-30')];
  };
  const once = [
    [20, 0],
    [0, 0],
  ];
  expect([{ paid: 0 }, { paid: 1, paidOn: '2026-04-02' }, { paid: 1, paidOn: null }].map(claimed)).toEqual([
    ...[once, once, once],
  ]);
});

/** Sends the returns of a farm on cash accounting that has one bill: gives what each owes, and says was put right. */
function oneBillReturns() {
  const bill = { payee: 'Hill Vets', amount: 120, vat: 20, billedOn: '2026-02-01' };
  const returns: ToldReturn[] = [];
  return (start: string, end: string, paidOn: string | null, registered = BOOKS.registered) => {
    const bills = rows('bills', { ...bill, paid: paidOn ? 1 : 0, paidOn });
    const books = { accounting: 'cash', registered, bills, receipts: [], invoices: [], moneyIn: [] };
    const told = vatReturn(books, start, end, returns);
    returns.push({ ...told, start, end });
    return [told.owed, lateWords(told, start)];
  };
}

it('claims what isn’t paid when a farm on cash accounting leaves VAT: for good, and not as put right', () => {
  const send = oneBillReturns();
  const left = { from: '', to: '2026-05-20' };
  expect(send('2026-01-01', '2026-03-31', null)).toEqual([0, '']);
  expect(send('2026-04-01', left.to, null, [left])).toEqual([-20, '']);
  expect(send('2027-01-01', '2027-03-31', null, [left, { from: '2027-02-01', to: '9999-12-31' }])).toEqual([0, '']);
});

it('puts right what wasn’t paid after all, and claims it like any other once it is', () => {
  const send = oneBillReturns();
  expect(send('2026-01-01', '2026-03-31', '2026-03-30')).toEqual([-20, '']);
  expect(send('2026-04-01', '2026-06-30', null)).toEqual([
    20,
    expect.stringMatching(/^1 sale or purchase from before/),
  ]);
  expect(send('2026-07-01', '2026-09-30', '2026-08-05')).toEqual([-20, '']);
});

it('asks for what only the farmer knows', () => {
  const day = '2026-02-01';
  const books = {
    invoices: rows('invoices', { recipient: 'The Grange', total: 100, sentAt: day, paid: 1, paidOn: null }),
    bills: rows(
      'bills',
      { payee: 'No VAT said', amount: 10, billedOn: day, paid: 1, paidOn: day },
      { payee: 'No day said', amount: 20, vat: 0, billedOn: day, paid: 1, paidOn: null },
      { payee: 'Emailed', amount: 30, billedOn: day, paid: 0, confirmed: 0 },
    ),
    receipts: rows('receipts', { supplier: 'Shop', total: 40, spentAt: day }),
  };
  const asked = (accounting: string) =>
    Object.values(quarter({ ...books, accounting }).holes).map((gaps) =>
      (gaps as { who: string }[]).map(({ who }) => who),
    );
  expect(asked('standard')).toEqual([['No VAT said', 'Shop'], ['Emailed'], []]);
  expect(asked('cash')).toEqual([['No VAT said', 'Shop'], [], ['No day said', 'The Grange']]);
});
