/*
 * Runs Income Tax from the farm's books to the test host's answers: quarterly updates, year-end
 * steps, the return and its amendment. The tests write books through the app's stores, send
 * through the app's own calls, and then look at the replies or at the rows the host filed. The
 * last one checks the tax sums by themselves. The expected figures depend on the fixed date and on
 * the tax year turning between 5 and 6 April.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { answerYearEnd, closeBooks, soleTraderAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import {
  itsaCalc,
  itsaDraft,
  itsaFinal,
  itsaObligations,
  itsaSubmit,
  itsaYearEnd,
  itsaYeLosses,
  itsaYeOther,
  itsaYeRefunded,
} from '@/lib/books/incomeTax/itsa';
import { addBill } from '@/lib/store/money/bills';
import { addMoneyIn } from '@/lib/store/money/moneyIn';
import { addReceipt } from '@/lib/store/money/receipts';
import { itsaFilingsOf } from './itsaFilings';
import { taxDue } from './taxDue';

freshFarm();
const host = freshHost();
beforeEach(() => {
  // Faking `Date` alone leaves real timers running for whatever waits on them. 28 June lies within
  // ten days of 5 July, so the update for that quarter may already be sent.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-28T09:00Z') });
  // Vitest runs a function returned from `beforeEach` after the test, which brings the real clock
  // back.
  return () => vi.useRealTimers();
});

const farm = () => (host.db.prepare('SELECT code FROM farms').get() as { code: string }).code;
/**
 * Matching by the beginning lets 'update' find a row such as 'update 2026-07-05'.
 */
const filings = (what: string) => itsaFilingsOf(host, farm()).filter((filing) => filing.what.startsWith(what));

/** A farm's books of the tax year 2025-26, with a sale from the day after it. */
async function keepBooks() {
  // Entries sit on the edges of the tax year: a sale on its first day, a bill on its last, and a
  // sale on the day after. The market's 1,800 of deductions and the VAT on receipts are there to
  // be split off.
  const beasts = { payer: 'Market', category: 'livestockSales' };
  await addMoneyIn({ ...beasts, gross: 60_000, deductions: 1800, receivedOn: '2025-04-06' });
  await addMoneyIn({ ...beasts, gross: 3000, receivedOn: '2026-04-06' });
  await addMoneyIn({ payer: 'Rural Payments', category: 'schemes', gross: 12_345.67, receivedOn: '2025-12-01' });
  await addBill({ payee: 'Border Feeds', category: 'feed', amount: 9000, vat: 0, billedOn: '2026-04-05', dueDate: '' });
  await addReceipt({ supplier: 'Arrow Fuels', category: 'fuel', total: 1200, vat: 200, spentAt: '2025-10-01' });
  await addReceipt({ supplier: 'Teme Tractors', category: 'capital', total: 24_000, vat: 4000, spentAt: '2026-01-10' });
}

const YEAR = '2025-26';
const END = '2026-04-05';

// Income of 60,000 and 12,345.67, less 10,800 (9,000 of feed and 1,800 of deductions) and 1,000 of
// fuel without VAT, leaves 60,545.67. The machine costs 20,000 without VAT and comes off as an
// allowance, not as an expense.
test('a year comes to what it does by hand', async () => {
  await keepBooks();
  await soleTraderAtHmrc();
  expect(await itsaDraft(YEAR, END)).toMatchObject({
    profit: 60_545.67,
    body: {
      periodIncome: { turnover: 60_000, other: 12_345.67 },
      periodExpenses: { costOfGoods: 10_800, otherExpenses: 1000 },
    },
    lines: [{ label: 'Allowance on machines and kit', amount: -20_000 }],
    yearEnd: true,
    hasNewest: true,
  });
  await closeBooks(YEAR, END);
  await answerYearEnd(YEAR, { broughtForward: 1000, refunded: 150 });
  const { calculation } = await itsaCalc(YEAR, true);
  // 40,545.67 less the old loss of 1,000 and the allowance of 12,570 leaves 26,975.67. At 20% that
  // is 5,395.13 and at 6% it is 1,618.54; the 150 already refunded is added, which makes 7,163.67.
  const band = { name: 'BRT', income: 26_975.67 };
  expect(calculation).toMatchObject({
    profit: 40_545.67,
    totalIncome: 39_545.67,
    taxableIncome: 26_975.67,
    incomeTax: 5395.13,
    class4: 1618.54,
    totalDue: 7163.67,
    detail: {
      broughtForwardLossesUsed: 1000,
      personalAllowance: 12_570,
      taxBands: [{ ...band, rate: 20, tax: 5395.13 }],
      class4Bands: [{ ...band, rate: 6, amount: 1618.54 }],
      taxDeducted: -150,
    },
  });
});

test('an update has its tax year alone, and the next one takes its place', async () => {
  await keepBooks();
  await soleTraderAtHmrc();
  const quarter = ['2026-27', '2026-07-05'] as const;
  // This draft is taken before the vet's receipt, so that its fingerprint is out of date when it
  // is sent.
  const before = await itsaDraft(...quarter);
  expect(before).toMatchObject({ profit: 3000, yearEnd: false, lines: [] });
  await addReceipt({ supplier: 'Marches Vets', category: 'vet', total: 120, vat: 20, spentAt: '2026-06-01' });
  const after = await itsaDraft(...quarter);
  await expect(itsaSubmit(...quarter, before.fingerprint)).rejects.toMatchObject({ code: 'changed' });
  expect(filings('update')).toEqual([]);

  // The update arrives twice with the same figures. The second arrival only renews the time on the
  // first row, so one filing is expected.
  host.fault = (_, action) => (action === 'itsaSubmit' ? 'twice' : undefined);
  await itsaSubmit(...quarter, after.fingerprint);
  expect(filings('update')).toHaveLength(1);
  // The vet costs 100 without VAT, and 3,000 less 100 is 2,900, well under the personal allowance.
  expect((await itsaCalc('2026-27', false)).calculation).toMatchObject({ profit: 2900, totalDue: 0 });
  const { quarters, years } = await itsaObligations();
  expect(quarters.map(({ end, due, status }) => [end, due, status])).toEqual([
    ['2026-04-05', '2026-05-07', 'open'],
    ['2026-07-05', '2026-08-07', 'fulfilled'],
  ]);
  expect(years.map(({ taxYear, due }) => [taxYear, due])).toEqual([
    ['2025-26', '2027-01-31'],
    ['2026-27', '2028-01-31'],
  ]);
});

test('a return is taken once, however often it arrives, and then only as a change of what HMRC was told', async () => {
  await keepBooks();
  await soleTraderAtHmrc();
  await closeBooks(YEAR, END);
  // The books are closed, but the year-end questions still lack answers.
  await expect(itsaCalc(YEAR, true)).rejects.toMatchObject({ code: 'not_ready' });
  await answerYearEnd(YEAR);
  const worked = async () => (await itsaCalc(YEAR, true)).calculation!.calculationId!;
  const first = await worked();
  host.fault = (_, action) => (action === 'itsaFinal' ? 'twice' : undefined);
  expect(await itsaFinal(YEAR, first)).toMatchObject({ amended: false });
  expect(filings('return')).toHaveLength(1);

  // Another refund changes the tax, so the year gets a new calculation with its own id.
  await itsaYeRefunded(YEAR, 200);
  // With `amend` given, the request gets past the check for a sent return and fails on the unknown
  // id instead.
  await expect(itsaFinal(YEAR, 'made-up-other', true)).rejects.toMatchObject({ code: 'changed' });
  const second = await worked();
  await expect(itsaFinal(YEAR, second)).rejects.toMatchObject({ code: 'sent' });
  expect(await itsaFinal(YEAR, second, true)).toMatchObject({ amended: true });
  expect(filings('return')).toHaveLength(2);
  // A cost dated inside the finished year makes the adjustments stale, even though the return has
  // gone.
  await addReceipt({ supplier: 'Marches Vets', category: 'vet', total: 120, vat: 20, spentAt: '2026-04-01' });
  await itsaDraft(YEAR, END);
  expect(await itsaYearEnd(YEAR)).toMatchObject({
    adjustments: { stale: true },
    missing: ['the year-end adjustments'],
  });
});

test('a loss is asked about, and may save tax on the year before', async () => {
  await addReceipt({ supplier: 'Arrow Fuels', total: 1200, vat: 200, spentAt: '2025-10-01' });
  await soleTraderAtHmrc();
  await closeBooks(YEAR, END);
  // Fuel of 1,000 without any income is a loss of 1,000, and a loss needs a choice of what happens
  // to it.
  await expect(answerYearEnd(YEAR)).rejects.toMatchObject({ code: 'no_choice' });
  const saved = { carryBackIncomeTax: 200, carryBackClass4: 60 };
  await itsaYeLosses(YEAR, { broughtForward: 0, choice: 'back', ...saved });
  await itsaYeOther(YEAR, 'added');
  await itsaYeRefunded(YEAR, 0);
  expect((await itsaYearEnd(YEAR)).losses).toMatchObject({ thisYear: 1000, carryBack: { incomeTax: 200, class4: 60 } });
  // No tax is due for the year itself, so the 200 and 60 saved on the year before leave -260.
  expect((await itsaCalc(YEAR, true)).calculation).toMatchObject({ profit: 0, incomeTax: 0, totalDue: -260 });
});

// At 60,000, 37,700 is taxed at 20% and 9,730 at 40%: 7,540 and 3,892. Class 4 takes 6% and 2% of
// the same parts. At 110,000 the allowance has shrunk by 5,000, and at 130,000 it is gone and
// 4,860 is taxed at 45%.
test.each([
  [12_570, 0, 0],
  [60_000, 11_432, 2456.6],
  [110_000, 33_432, 3456.6],
  [130_000, 44_703, 3856.6],
])('on £%i of profit, Income Tax is £%d and Class 4 £%d', (profit, incomeTax, class4) => {
  expect(taxDue({ profit })).toMatchObject({ incomeTax, class4 });
});
