import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, addMonths } from '@/lib/base/days';
import { save } from '@/lib/store/db';
import { saveField } from '@/lib/store/land/fields';
import { setMeta } from '@/lib/store/meta';
import { addBill } from '@/lib/store/money/bills';
import { setBusinessDetails } from '@/lib/store/money/business';
import { addEnterprise } from '@/lib/store/money/enterprises';
import { applyMilkFromPull, saveMilk, type MilkFigures } from '@/lib/store/money/milk';
import { addMoneyIn } from '@/lib/store/money/moneyIn';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { insertAll } from '@/lib/store/rows';
import { buildCostings } from './costings';
import { costingsCsv } from './costingsCsv';
import { costingsHtml } from './costingsHtml';

freshFarm();

const YEAR = ['2025-12-01', '2026-11-30'] as const;
const cow = { sex: 'female', breed: 'HOL', femaleType: 'cow' } as const;
const cows = (count: number) => Array.from({ length: count }, () => cow);

const bill = (category: string, amount: number, enterprise: string | null, vat = 0) =>
  addBill({ payee: 'Merchant', billedOn: '2026-05-01', dueDate: '2026-06-01', category, amount, vat, enterprise });

async function keepDairyYear() {
  await setBusinessDetails({ tradingName: '=Hill & Vale' });
  for (const name of ['Beef', 'Milking herd']) await addEnterprise(name);
  const milk = { buyer: 'Teme "Dairies"', enterprise: 'Milking herd' };
  const quality = { butterfat: 4.5, protein: 3.5, scc: 180 };
  const months = [
    { periodTo: '2025-11-30', paidOn: '2025-12-15', litres: 90000, gross: 30000, deductions: 500 }, // the year before
    { periodTo: '2025-12-31', paidOn: '2026-01-15', litres: 100000, gross: 38000, deductions: 400 },
    { periodTo: '2026-06-30', paidOn: '2026-07-15', gross: 10, ...quality },
    { periodTo: '2026-11-30', paidOn: '2026-12-15', litres: 50000, gross: 20000, deductions: 250, ...quality },
    { periodTo: '2026-12-01', paidOn: '2026-12-15', litres: 1000, gross: 380 }, // a day too late
  ];
  const december = { butterfat: 4.1, protein: 3.3, scc: 150, bactoscan: 20 };
  for (const [i, month] of months.entries()) await saveMilk({ ...milk, ...month, ...(i === 1 && december) });
  const toCheck = { id: 'mail', periodTo: '2026-10-31', litres: 70000, gross: 27000, confirmed: 0 };
  await applyMilkFromPull({ milk: [{ ...toCheck, createdAt: '2026-11-10T08:00:00.000Z' }] });

  await bill('feed', 12000.5, 'Milking herd');
  await bill('feed', 700, 'Beef');
  await bill('vet', 600, 'Milking herd', 100);
  await bill('fertiliser', 2000, 'Milking herd');
  await bill('seed', 1000, 'Milking herd');
  await bill('livestock', 1500, 'Milking herd');
  await bill('fuel', 900, 'Milking herd');
  await bill('insurance', 300, 'Milking herd');
  await bill('capital', 5000, 'Milking herd');
  await bill('rent', 4000, 'Milking herd');
  await save((db) => db.run("UPDATE bills SET confirmed = 0 WHERE category = 'rent'"));

  const calf = { sex: 'male', breed: 'AAX', damTag: 'uk 0' } as const;
  await keepAnimals(
    ...cows(20),
    { ...cow, femaleType: 'heifer' },
    { ...cow, status: 'moved_off' },
    { ...cow, femaleType: 'heifer', tag: '', status: 'dead', dob: '2026-04-01', damTag: 'UK1' },
    { ...cow, breed: 'AAX' },
    { ...calf, dob: '2026-03-01' },
    { ...calf, dob: '2026-03-01' }, // its twin
    { ...calf, dob: '2025-11-30' },
    { ...calf, dob: '2026-03-01', damTag: 'UK23' }, // of the beef cow
  );
  const report = { dueDate: '2026-01-01', createdAt: '2026-01-01' };
  await save((db) =>
    insertAll(db, 'reports', [
      { ...report, id: '1', animalTag: 'UK 21', kind: 'movement_off', happenedAt: '2026-11-30T09:00:00.000Z' },
      {
        ...report,
        id: '2',
        animalId: '22',
        animalTag: 'Untagged calf — dam UK1',
        kind: 'death',
        happenedAt: '2026-04-02',
      },
      { ...report, id: '3', animalTag: 'UK23', kind: 'death', happenedAt: '2026-04-02' },
      { ...report, id: '4', animalTag: 'UK0', kind: 'movement_off', happenedAt: '2025-11-30' },
    ]),
  );
  await saveField({ name: 'Top', areaHa: 12.34, landUse: 'silage' });
  await saveField({ name: 'Low', areaHa: 20 });
  await saveField({ name: 'Wheat', areaHa: 50, landUse: 'crop' });
}

const SHEET = `
"Dairy costings","'=Hill & Vale"
"From","2025-12-01"
"To","2026-11-30"
"Costs from","the Milking herd enterprise"

"Key figures"
"Milk price ppl","38.67"
"Litres sold","150000"
"Milk value £","58010"
"Litres per cow per day","20.5"
"Purchased feed ppl","8"
"Margin over purchased feed ppl","30.67"
"Margin over purchased feed £","46009.5"
"Variable costs ppl","10.77"
"Margin over variable costs £","41859.5"
"Butterfat %","4.23"
"Protein %","3.37"
"SCC '000","160"
"Bactoscan '000","20"

"Month","Buyer","Litres","Value £","ppl","Butterfat %","Protein %","SCC '000"
"2025-12","Teme ""Dairies""","100000","38000","38","4.1","3.3","150"
"2026-06","Teme ""Dairies""","","10","","4.5","3.5","180"
"2026-11","Teme ""Dairies""","50000","20000","40","4.5","3.5","180"

"Cost heading","£","ppl","£ per cow","Variable"
"Purchased feed","12000.5","8","600","yes"
"Vet & medicines","500","0.33","25","yes"
"Straw & bedding","0","0","0","yes"
"Forage: fertiliser, seed & sprays","3000","2","150","yes"
"Contractors","0","0","0","yes"
"Milk levies, haulage & market fees","650","0.43","33","yes"
"Livestock bought","1500","1","75","no"
"Paid labour","0","0","0","no"
"Fuel, electric & water","900","0.6","45","no"
"Repairs & small kit","0","0","0","no"
"Rent","0","0","0","no"
"Other overheads","300","0.2","15","no"

"Dairy cows now","20"
"Dairy youngstock now","1"
"Calvings","2"
"Deaths","1"
"Sold or moved off","1"
"Forage ha","32.3"

"Note","1 milk statement has no litres, so it is left out of pence per litre."
"Note","Costs put against Milking herd. Overheads not put against an enterprise stay with the whole farm and aren't here."
"Note","1 bill still to check and confirm aren't counted yet."
"Note","Cows are the 20 on the farm today, not an average over the period."
"Note","Feed is in pounds: Tavrel doesn’t keep tonnes yet, so concentrate use per litre isn’t here."`;

/** What a reader sees of a page. */
const textOf = (page: string) => page.replace(/^[^]*<\/head>|<script>[^]*$|<[^>]+>/g, ' ').replace(/\s+/g, ' ');

test('a dairy year comes to what it does by hand, as a sheet and as a page', async () => {
  await keepDairyYear();
  const pack = await buildCostings(...YEAR);
  expect(costingsCsv(pack)).toBe(SHEET.trimStart().replaceAll('\n', '\r\n'));
  const page = textOf(costingsHtml(pack, '2026-12-17'));
  for (const words of [
    'Dairy costings — =Hill &amp; Vale 1 Dec 2025 to 30 Nov 2026 (365 days) · costs from the Milking herd enterprise · made 17 Dec 2026 by Tavrel',
    '38.67p Milk price, per litre 150,000 Litres sold 20.5 Litres per cow per day 8.00p Purchased feed per litre',
    'Jun 2026 Teme &quot;Dairies&quot; — £10 — 4.5 3.5 180',
    'Period 150,000 £58,010 38.67p 4.23 3.37 160',
    'taken off the statements: £650 (in the costs below). Bactoscan, litre-weighted: 20.',
    'Vet &amp; medicines £500 0.33p £25 Forage',
    'Livestock bought overhead £1,500 1.00p £75',
    'Total £18,851 12.57p £943 Variable costs per litre 10.77p · margin over variable costs £41,860.',
    'Forage area 32.3 ha Cows per forage hectare 0.62',
  ])
    expect(page).toContain(words);
});

test('a farm with no cows, litres or costs reads dashes and empty cells', async () => {
  const pack = await buildCostings(...YEAR);
  const page = textOf(costingsHtml(pack));
  const sheet = costingsCsv(pack);
  expect(page + sheet).not.toMatch(/NaN|null|undefined|Infinity/);
  expect(page).toContain('— Milk price, per litre — Litres sold — Litres per cow per day — Purchased feed per litre');
  expect(page).toContain('Milk income £0 (from the books; no statements in this period).');
  expect(page).toContain('No costs in the books for this period. Total £0 — — Variable costs per litre — ·');
  expect(page).toContain('Forage area — Cows per forage hectare —');
  expect(sheet).toContain('"Milk price ppl",""\r\n"Litres sold",""\r\n"Milk value £","0"');
  expect(pack).toMatchObject({ farm: 'The farm', costsFrom: 'the whole farm' });
  expect(pack.notes).toEqual([
    'No milk statements or milk income in this period. Add the statements through Upload.',
    'No dairy cows on the register, so nothing is worked out per cow.',
  ]);
});

test('without statements the milk is the income in the books, but for what belongs to another period’s', async () => {
  for (const name of ['Beef', 'Sheep']) await addEnterprise(name);
  await addMoneyIn({ receivedOn: '2026-11-05', category: 'milk', gross: 900 });
  await saveMilk({ periodTo: '2026-10-31', paidOn: '2026-11-15', litres: 100000, gross: 38000, deductions: 400 });
  const [october, november] = [
    await buildCostings('2026-10-01', '2026-10-31'),
    await buildCostings('2026-11-01', '2026-11-30'),
  ];
  expect(november.milk).toMatchObject({ value: 900, litres: null, ppl: null, fromBooksOnly: true });
  expect(november.notes).toEqual([
    expect.stringMatching(/^No milk statements in this period, so the milk is the Milk income in the books/),
    'Milk money paid in this period for other months’ statements counts with those.',
    'No enterprise called Dairy, so these are the whole farm’s costs, beef and sheep included.',
    'No dairy cows on the register, so nothing is worked out per cow.',
  ]);
  expect(october.milk.value).toBe(38000);
  const levies = [october, november].map(({ costs }) => costs.find(({ key }) => key === 'haulage')?.amount);
  expect(levies).toEqual([400, 0]);
});

test('the VAT in milk money counts by the scheme of the day on which it was paid, as in the books', async () => {
  await setMeta('vatBefore', 'registered 2026-11-20');
  await setVatScheme('none');
  await saveMilk({ periodTo: '2026-10-31', paidOn: '2026-11-15', gross: 1200, vat: 200 });
  expect((await buildCostings('2026-11-01', '2026-11-30')).milk.value).toBe(0);
});

test('a loss stays a number in the sheet', async () => {
  await bill('feed', 1200.5, null);
  await addMoneyIn({ receivedOn: '2026-05-05', category: 'milk', gross: 1 });
  const pack = await buildCostings(...YEAR);
  expect(costingsCsv(pack)).toContain('"Margin over purchased feed £","-1199.5"');
  expect(textOf(costingsHtml(pack))).toContain('£-1,200 Margin over purchased feed');
});

test('levies that another enterprise bears aren’t said to be in the costs', async () => {
  await addEnterprise('Dairy');
  await bill('haulage', 500, 'Dairy');
  await saveMilk({ periodTo: '2026-10-31', paidOn: '2026-10-31', litres: 100000, gross: 38000, deductions: 400 });
  expect(textOf(costingsHtml(await buildCostings(...YEAR)))).toContain('taken off the statements: £400. Bactoscan');
});

/** A statement a month, of 1000 litres a day. */
const months = (first: string, count: number) =>
  Array.from({ length: count }, (_, i) => {
    const periodTo = addDays(addMonths(first, i + 1), -1);
    return { periodTo, paidOn: addDays(periodTo, 15), litres: 1000 * Number(periodTo.slice(8)), gross: 380 };
  });
const [month] = months('2026-10-01', 1);

test.each<[string, Partial<MilkFigures>[], string, string, number | undefined]>([
  ['a month', months('2026-09-01', 4), '2026-11-01', '2026-11-30', undefined],
  ['a year that is still to end', months('2026-01-01', 11), '2026-04-06', '2027-04-05', 244],
  ['a year whose last statement is to come', months('2025-10-01', 13), '2025-12-01', '2026-11-30', 335],
  ['a farm’s first months', months('2026-09-01', 3), '2025-12-01', '2026-11-30', 91],
  ['an accounting year that is over', months('2025-01-01', 23), '2025-04-06', '2026-04-05', undefined],
  ['a month from the 24th', [{ ...month, periodTo: '2026-11-23' }], '2026-11-01', '2026-11-30', undefined],
  ['a day misread', [{ ...month, periodFrom: '2016-10-01' }], '2026-10-01', '2026-10-31', undefined],
  [
    'a statement with no days of its own',
    [{ ...month, periodTo: null, paidOn: '2026-12-10' }],
    '2026-12-01',
    '2026-12-31',
    undefined,
  ],
])('litres a cow a day are over the days that the statements cover: %s', async (_, statements, from, to, covered) => {
  await keepAnimals(...cows(50));
  await save(async (db) => {
    for (const milk of statements) await saveMilk({ paidOn: '', gross: 0, ...milk }, db);
  });
  const { key, notes } = await buildCostings(from, to);
  expect(key.litresPerCowPerDay).toBe(20);
  expect(notes.filter((note) => /^The milk statements cover/.test(note))).toEqual(
    covered ? [expect.stringContaining(` ${covered} of the 365 days`)] : [],
  );
});

test('dry weeks between two statements count', async () => {
  await keepAnimals(...cows(50));
  for (const milk of [...months('2026-01-01', 1), ...months('2026-03-01', 2)]) await saveMilk(milk);
  expect((await buildCostings('2026-01-01', '2026-02-28')).key.litresPerCowPerDay).toBe(10.5); // 31 days of 59
});
