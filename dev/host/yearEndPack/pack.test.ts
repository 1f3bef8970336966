import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { soleTraderAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { itsaDraft, itsaSubmit, itsaYeAdjust, itsaYearEnd } from '@/lib/books/incomeTax/itsa';
import { answersOf, formOf } from '@/lib/books/yearEnd/packForm';
import {
  askTovo,
  loadYearEnd,
  NO_FARM,
  packPage,
  saveYearEnd,
  type YearEndAnswers,
} from '@/lib/books/yearEnd/yearEndPack';
import { getFarmCode } from '@/lib/link/call';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { lambsBorn, moveFlock, setFlockGroup } from '@/lib/store/herd/flock';
import { setBusinessProfile, type BusinessType } from '@/lib/store/money/business';
import { addMoneyIn } from '@/lib/store/money/moneyIn';
import { addReceipt } from '@/lib/store/money/receipts';
import { packOf } from './pack';

freshFarm();
const host = freshHost();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-28T09:00Z') });
  return () => vi.useRealTimers();
});

const YEAR = ['2025-04-06', '2026-04-05'] as const;

const NOTHING = answersOf(formOf({}), []);
const save = (answers: Partial<YearEndAnswers>, year: readonly [string, string] = YEAR) =>
  saveYearEnd(...year, { ...NOTHING, ...answers });

const spend = (category: string, total: number, vat: number, spentAt = '2025-07-01') =>
  addReceipt({ supplier: 'Lugg Valley', category, total, vat, spentAt });

async function keepBooks() {
  await addMoneyIn({ category: 'livestockSales', gross: 48_000, deductions: 1440, receivedOn: '2025-10-02' });
  await addMoneyIn({ category: 'schemes', gross: 9250.5, receivedOn: '2026-04-05' });
  await addMoneyIn({ category: 'livestockSales', gross: 5000, receivedOn: '2026-04-06' });
  await spend('feed', 12_000, 0);
  await spend('vehicle', 1200, 200);
  await spend('office', 600, 100);
  await spend('power', 2160, 360);
  await spend('capital', 18_000, 3000);
}

/** On 5 April 2026 there are three cows, one of them bought for £900, a calf and 28 lambs. */
async function keepStock() {
  const cow = { femaleType: 'cow', dob: '2020-05-01' } as const;
  await keepAnimals(
    cow,
    { ...cow, arrivedOn: '2025-09-01', purchasePrice: 900 },
    cow,
    cow,
    { dob: '2026-03-01' },
    { dob: '2026-04-06' },
  );
  await recordDeath({ animalId: '2', date: '2026-04-05' });
  await recordMovement({ animalId: '3', direction: 'off', place: 'Ludlow', date: '2026-04-06' });
  await setFlockGroup('Lambs', 28);
  await moveFlock({ group: 'Lambs', count: 10, direction: 'off', place: 'Ludlow', date: '2026-06-01', breed: 'Texel' });
  await lambsBorn(12, '2026-04-10');
}

const ANSWERS = {
  livestockMarket: { cows: 1400, calves: 300, Lambs: 95.5 },
  stockOnHand: 3200,
  openingStock: 7000.25,
  privateUse: { vehicle: 30, office: 20, power: 33 },
};

test('a year comes to what it does by hand, for the pack and for HMRC', async () => {
  await keepBooks();
  await keepStock();
  await soleTraderAtHmrc();
  const { pack } = await save(ANSWERS);
  const { stock } = packOf(host, (await getFarmCode())!, { from: YEAR[0], to: YEAR[1] });
  expect(stock.livestock.rows).toMatchObject([
    { key: 'cows', count: 3, value: 900 + 2 * 1400 * 0.6 },
    { key: 'calves', count: 1, value: 180 },
    { key: 'Lambs', count: 28, value: 2005.5 },
  ]);
  expect(pack).toMatchObject({
    books: { profit: 40_510.5 },
    stock: { stockChange: 965.25 },
    capital: { aia: 15_000 },
    taxableProfit: 27_469.75,
    notes: ["£994.00 of the costs was private, and isn't taken off the profit."],
  });

  const update = await itsaDraft('2025-26', '2026-04-05');
  const lines = [
    { label: 'Change in stock', amount: 965.25 },
    { label: 'Private share of costs', amount: 994 },
    { label: 'Allowance on machines and kit', amount: -15_000 },
  ];
  expect(update.lines).toEqual(lines);
  await itsaSubmit('2025-26', '2026-04-05', update.fingerprint);
  await itsaYeAdjust('2025-26', (await itsaYearEnd('2025-26')).adjustments!.fingerprint);
  expect((await itsaYearEnd('2025-26')).adjustments).toMatchObject({
    lines,
    stale: false,
    summary: { taxableProfit: 27_469.75 },
  });
  await save({ ...ANSWERS, stockOnHand: 3000 });
  expect((await itsaYearEnd('2025-26')).adjustments).toMatchObject({ stale: true });
});

test('the change in stock counts once both of its ends are known', async () => {
  await keepStock();
  await createFarmBackup('Hill Farm');
  const before = ['2024-04-06', '2025-04-05'] as const;
  const { pack, hasPrevious } = await save({ livestockMarket: { cows: 1400 } });
  expect([hasPrevious, pack.stock.stockChange, pack.taxableProfit]).toEqual([false, 0, 0]);
  expect(pack.notes).toEqual([
    "The change in stock isn't in yet. Still to say: market values (calves under a year, lambs), what's in the shed, all stock a year before.",
  ]);
  await save({ stockOnHand: 100, livestockMarket: { cows: 1000, Lambs: 80 } }, before);
  const valued = { ...ANSWERS, openingStock: null };
  // A year earlier the bought cow wasn't there, and the one that died was.
  const opening = 100 + 3 * 600 + 28 * 60;
  expect(await save(valued)).toMatchObject({ hasPrevious: true, pack: { stock: { stockChange: 7965.5 - opening } } });
  expect(await save({ ...valued, herdBasis: true })).toMatchObject({
    pack: { stock: { stockChange: 7965.5 - 2580 - (opening - 1800) } },
  });
});

test.each<[BusinessType, object]>([
  ['company', { adjustedProfit: 40_510.5, capital: { aia: 0 }, partners: [] }],
  [
    'partnership',
    {
      taxableProfit: 26_504.5,
      partners: [
        { name: 'Ann', profit: 8834.83 },
        { name: 'Ned', profit: 8834.84 },
        { name: 'Tom', profit: 8834.83 },
      ],
    },
  ],
])('the accounts of a %s', async (type, figures) => {
  await keepBooks();
  await setBusinessProfile({ type });
  await createFarmBackup('Hill Farm');
  const partners = ['Ann', 'Ned', 'Tom'].map((name) => ({ name, share: 100 / 3 }));
  const { pack } = await save({ privateUse: ANSWERS.privateUse, partners });
  expect(pack).toMatchObject({ type, ...figures });
});

test('the pack is kept with its answers and notes, and printed as it stands', async () => {
  await keepBooks();
  await createFarmBackup('Hill <b>Farm');
  const answers = { ...NOTHING, bank: [{ name: 'Current & co', balance: -12.5 }] };
  await saveYearEnd(...YEAR, answers);
  const notes = await askTovo(...YEAR);
  expect(await loadYearEnd(...YEAR)).toMatchObject({ answers, notes, hasNewest: true });
  const page = await packPage(...YEAR);
  for (const text of ['Hill &lt;b&gt;Farm', 'Current &amp; co', '−£12.50', '£25,510.50', notes.questions[0]!])
    expect(page).toContain(text);
});

test('a phone without a farm gets no pack', async () => {
  await expect(loadYearEnd(...YEAR)).rejects.toThrow(NO_FARM);
  await expect(save({})).rejects.toThrow(NO_FARM);
});
