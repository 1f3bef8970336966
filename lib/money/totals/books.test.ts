import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { insert } from '@/lib/store/rows';
import { normName } from './billsPaid';
import { computeBooks, farmBooks, type BooksInput } from './books';
import { booksCsv } from './booksCsv';
import type { BooksReport } from './booksReport';

freshFarm();

// A year of a mixed farm, to 5 April 2026. Payee, day, sum, VAT in it, category, enterprise.
const BILLS = [
  ['Ridge Feeds Ltd', '2025-05-01', 1300, 0, 'feed', 'Beef'],
  ['Hill Vets', '2025-06-10', 240, 40, 'vet', 'Beef'],
  ['Teme Agronomy', '2025-09-15', 2400, 400, 'fertiliser', 'Arable'],
  ['J. Probert', '30/09/2025', 612.5, null, 'contract', ' arable '], // no VAT on it; its day as typed
  ['Arrow Fuels', '2025-11-03', 1050, 50, 'fuel', null],
  ['Teme Tractors', '2026-01-20', 14400, 2400, 'capital', 'Beef'],
  ['Ridge Feeds Ltd', '2026-02-02', -100, 0, 'feed', 'Beef'], // a credit
  ['Border Mutual', 'end of month', 850.1, 0, 'insurance', null], // counts on the day it was written down
  ['Lloyd Estates', '2026-04-05', 2000, 0, 'rent', ''], // the last day
  ['Ridge Feeds Ltd', '2025-04-05', 500, 0, 'feed', 'Beef'], // the day before the first
  ['No sum yet', '2025-10-10', null, null, 'feed', null],
] as const;
const RECEIPTS = [
  ['Ridge Feeds', '2025-06-30', 1300, 0, 'feed', 'Beef'], // pays the bill of 1 May
  ['Ridge Feeds', '2025-06-30', 1300, 0, 'feed', 'Beef'], // pays none: that bill is paid
  ['Hill Vets', '2025-06-20', 240.01, 40, 'vet', 'Beef'], // a penny more than the bill
  ['Ridge Feeds', '2025-04-20', 500, 0, 'feed', 'Beef'], // pays last year's bill, and is no cost of this year
  ['County Store', '2025-08-08', 59.99, 10, 'tools', 'Sheep'], // the farm has no sheep any more
  ['County Store', '2025-08-09', 19.1, null, 'sundries', null], // no such category
  ['County Store', '2025-08-10', null, null, 'tools', null],
] as const;
const MONEY_IN = [
  // Day, gross, what the market kept, VAT, category, enterprise.
  ['2025-10-12', 8000, 512.35, 0, 'livestockSales', 'Beef'],
  ['2026-03-01', 960, 0, 160, 'livestockSales', 'Beef'],
  ['2025-11-20', 5250.4, null, null, 'cropSales', 'Arable'],
  ['2025-12-01', 3210.55, null, null, 'delinked', null],
  ['2025-12-01', 1500, null, null, 'schemes', 'Arable'],
  ['2026-01-15', 900, null, null, 'compensation', 'Beef'],
] as const;

async function keepYear() {
  const createdAt = '2026-03-02T08:00:00.000Z';
  await save(async (db) => {
    let id = 0;
    const add = (table: Parameters<typeof insert>[1], row: object) =>
      insert(db, table, { id: String(++id), createdAt, ...row } as never);
    await add('enterprises', { name: 'Beef', createdAt: '2020-01-01' });
    await add('enterprises', { name: 'Arable', createdAt: '2021-01-01' });
    const bill = { dueDate: '2025-01-01', paid: 0, confirmed: 1 };
    for (const [payee, billedOn, amount, vat, category, enterprise] of BILLS)
      await add('bills', { ...bill, payee, billedOn, amount, vat, category, enterprise });
    await add('bills', { ...bill, payee: 'E-mailed', billedOn: '2020-01-01', amount: 333, confirmed: 0 });
    for (const [supplier, spentAt, total, vat, category, enterprise] of RECEIPTS)
      await add('receipts', { supplier, spentAt, total, vat, category, enterprise });
    for (const [receivedOn, gross, deductions, vat, category, enterprise] of MONEY_IN)
      await add('money_in', { receivedOn, gross, deductions, vat, category, enterprise });

    const shift = { worker: 'Ann', workedOn: '2025-07-07', approved: 1 };
    await add('shifts', { ...shift, hours: 8, rate: 12.21 });
    await add('shifts', { ...shift, hours: 0.25, rate: 16.06 }); // £4.015
    await add('shifts', { ...shift, hours: 8, rate: null });
    await add('shifts', { ...shift, hours: 8, rate: 12.21, approved: 0 });

    const invoice = { number: 'INV-0001', recipient: 'x', paid: 0 };
    await add('invoices', { ...invoice, sentAt: '2025-08-01', total: 1440, vat: 240, category: 'contracting' });
    const items = JSON.stringify([{ vat: 10.005 }, { vat: 10.005 }, {}]);
    await add('invoices', { ...invoice, sentAt: '2025-10-01', total: 120.05, items, enterprise: 'Arable' });
    await add('invoices', { ...invoice, sentAt: '2026-04-06', total: 999, vat: 0 }); // next year's
  });
}

/** What each sum comes to without VAT, for a farm that gets it back, and with it; and of how many entries. */
const YEAR = `
Income    Livestock sales                              8800.00   8960.00  2
Income    Crops, hay & straw                           5250.40   5250.40  1
Income    Delinked payment                             3210.55   3210.55  1
Income    SFI & Stewardship                            1500.00   1500.00  1
Income    Contracting work                             1200.00   1440.00  1
Income    TB & compensation                             900.00    900.00  1
Income    Invoices sent                                 100.04    120.05  1
Total     Income                                      20960.99  21381.00
Variable  Feed                                         2500.00   2500.00  3
Variable  Fertiliser & lime                            2000.00   2400.00  1
Variable  Contractors                                   612.50    612.50  1
Variable  Haulage & market fees                         512.35    512.35  1
Variable  Vet & medicines                               400.01    480.01  2
Overhead  Rent                                         2000.00   2000.00  1
Overhead  Fuel & oil                                   1000.00   1050.00  1
Overhead  Insurance                                     850.10    850.10  1
Overhead  Wages                                         101.70    101.70  2
Overhead  Tools & small kit                              49.99     59.99  1
Overhead  Other                                          19.10     19.10  1
Total     Costs                                       10045.75  10585.75
Total     Profit                                      10915.24  10795.25
Capital   Machine, kit or building bought             12000.00  14400.00  1
Total     Capital                                     12000.00  14400.00
Beef      Income                                       9700.00   9860.00
Beef      Variable                                     3412.36   3492.36
Beef      Margin                                       6287.64   6367.64
Arable    Income                                       6850.44   6870.45
Arable    Variable                                     2612.50   3012.50
Arable    Margin                                       4237.94   3857.95
The farm  Income                                       4410.55   4650.55
The farm  Variable                                        0.00      0.00
The farm  Margin                                       4410.55   4650.55
Tax       Turnover (box 15)                           15350.44  15770.45
Tax       Other business income (box 16)               5610.55   5610.55
Tax       Cost of goods (box 17)                       6024.86   6504.86
Tax       Wages and staff costs (box 19)                101.70    101.70
Tax       Rent, rates, power and insurance (box 21)    2850.10   2850.10
Tax       Other business expenses (box 30)             1069.09   1129.09
`;

type Line = [what: string, name: string, amount: number, count?: number];

const linesOf = (report: BooksReport): Line[] => [
  ...report.income.map(({ label, amount, count }): Line => ['Income', label, amount, count]),
  ['Total', 'Income', report.incomeTotal],
  ...report.variable.map(({ label, amount, count }): Line => ['Variable', label, amount, count]),
  ...report.overheads.map(({ label, amount, count }): Line => ['Overhead', label, amount, count]),
  ['Total', 'Costs', report.costsTotal],
  ['Total', 'Profit', report.profit],
  ...report.capital.map(({ label, amount, count }): Line => ['Capital', label, amount, count]),
  ['Total', 'Capital', report.capitalTotal],
  ...report.enterprises.flatMap(({ name, income, variable, margin }): Line[] => [
    [name || 'The farm', 'Income', income],
    [name || 'The farm', 'Variable', variable],
    [name || 'The farm', 'Margin', margin],
  ]),
  ...report.hmrc.map(({ label, amount }): Line => ['Tax', label, amount]),
];

test.each([
  ['registered', 0],
  ['flat', 1],
  ['none', 1],
] as const)('the year of a mixed farm whose VAT scheme is "%s"', async (scheme, column) => {
  await keepYear();
  await setVatScheme(scheme);
  const report = await farmBooks('2025-04-06', '2026-04-05');
  const expected = YEAR.trim()
    .split('\n')
    .map((line) => {
      const [what, name, ...numbers] = line.split(/ {2,}/);
      return [what, name, Number(numbers[column]), ...numbers.slice(2).map(Number)];
    });
  expect(linesOf(report)).toEqual(expected);
  expect(report.checks).toEqual({
    receiptsNoAmount: 1,
    billsNoVat: column ? 0 : 1,
    receiptsNoVat: column ? 0 : 1,
    billsToConfirm: 1,
    receiptsMatchedToBills: 2,
    wagesFromTimesheets: 2,
    shiftsWithoutRate: 1,
  });
  const [beef, , farm] = report.parts;
  expect(beef).toMatchObject({ name: 'Beef', overheads: [], capital: [], incomeTotal: column ? 9860 : 9700 });
  expect(beef!.costs.map(({ key }) => key)).toEqual(['feed', 'haulage', 'vet']);
  expect(farm).toMatchObject({ name: '', costs: [], overheads: report.overheads, capital: report.capital });
});

test('around the end of a year each cost counts in one of the two', async () => {
  const paper = { createdAt: '2026-05-01', vat: 0, category: 'feed' };
  const bill = { ...paper, payee: 'Ridge Feeds', amount: 50, dueDate: '2026-04-30', paid: 1, confirmed: 1 };
  const receipt = { ...paper, supplier: 'Ridge Feeds', total: 50 };
  await save(async (db) => {
    for (const billedOn of ['2026-03-10', '2026-03-20']) await insert(db, 'bills', { ...bill, id: billedOn, billedOn });
    for (const spentAt of ['2026-04-01', '2026-04-10', '2026-04-12'])
      // the last one pays for something else
      await insert(db, 'receipts', { ...receipt, id: spentAt, spentAt });
  });
  const years = [await farmBooks('2025-04-06', '2026-04-05'), await farmBooks('2026-04-06', '2027-04-05')];
  expect(years.map(({ costsTotal }) => costsTotal)).toEqual([100, 50]);
});

const NOTHING: BooksInput = {
  ...{ scheme: 'none', receipts: [], bills: [], invoices: [], moneyIn: [], shifts: [], enterprises: [] },
};
const year = (input: Partial<BooksInput>) => computeBooks({ ...NOTHING, ...input }, '2026-01-01', '2026-12-31');

test('a farm without records has a part for each enterprise and for the whole farm, all empty', () => {
  const empty = { income: [], costs: [], overheads: [], capital: [], incomeTotal: 0, costsTotal: 0 };
  expect(year({})).toMatchObject({ income: [], profit: 0, enterprises: [], hmrc: [], parts: [{ name: '', ...empty }] });
  expect(year({ enterprises: [{ name: 'Beef' }] })).toMatchObject({
    enterprises: [{ name: 'Beef', income: 0, variable: 0, margin: 0 }],
    parts: [
      { name: 'Beef', ...empty },
      { name: '', ...empty },
    ],
  });
});

const paper = { createdAt: '2026-06-01', vat: null, category: 'feed', enterprise: null, note: null };
const bill = (billedOn: string, payee = 'Ridge Feeds Ltd', amount = 12.3) => ({
  ...{ ...paper, confirmed: 1, paidOn: null, billedOn, payee, amount },
});
const receipt = (spentAt: string, supplier = 'RIDGE', total = 12.3) => ({ ...paper, spentAt, supplier, total });

test.each([
  [true, bill('2026-03-01'), receipt('2026-04-30')],
  [false, bill('2026-03-01'), receipt('2026-05-01')],
  [true, bill('2026-04-30', 'ridge'), receipt('2026-03-01', 'Ridge Feeds plc')],
  [true, bill('2026-04-30', 'Ridge', 12.299999999999999), receipt('2026-04-30')],
  [false, bill('2026-04-30', 'Ridge', 12.31), receipt('2026-04-30')],
  [false, bill('2026-04-30', 'Ltd'), receipt('2026-04-30', 'Ridge')],
  [false, bill('2026-04-30', 'Ridge'), receipt('2026-04-30', 'Ltd')],
])('pays it: %s, for the bill %o and the receipt %o', (pays, one, other) => {
  expect(year({ bills: [one], receipts: [other] }).checks.receiptsMatchedToBills).toBe(Number(pays));
});

test.each([
  ['A & Co Ltd.', 'aco'],
  ['Hay& Co', 'hay'],
  ['Hay and Co t/a Straw', 'haystraw'],
  ['Plcs Limitedly', 'plcslimitedly'],
  [null, ''],
])('%s is compared as %s', (name, key) => expect(normName(name)).toBe(key));

test('the accountant gets every figure, and no formula', () => {
  const enterprises = [{ name: '=Beef' }];
  const bills = [
    { ...bill('2026-01-01', 'x', 1234.5), enterprise: '=Beef' },
    { ...bill('2026-01-01', 'x', 5), category: 'capital' },
  ];
  expect(booksCsv(year({ bills, enterprises }), 'Hill "Top" Farm')).toBe(
    [
      '"Hill ""Top"" Farm — profit and loss","2026-01-01 to 2026-12-31"',
      '"Not VAT registered: costs include VAT."',
      '',
      '"Section","Category","Amount","Entries"',
      '"Income","TOTAL","0.00"',
      '"Variable costs","Feed","1234.50","1"',
      '"Costs","TOTAL","1234.50"',
      '"Profit","","-1234.50"',
      '"Capital (not in profit)","Machine, kit or building bought","5.00","1"',
      '',
      '"Enterprise","Income","Variable costs","Gross margin"',
      '"\'=Beef","0.00","1234.50","-1234.50"',
      '',
      '"HMRC self-employment category","Amount"',
      '"Cost of goods (box 17)","1234.50"',
    ].join('\n'),
  );
  expect(booksCsv(year({}))).toMatch(/^"Farm — profit and loss"[^]*"Profit","","0.00"\n\n"HMRC[^\n]*$/);
});
