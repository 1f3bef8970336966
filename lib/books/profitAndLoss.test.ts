import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { setYearEnd, vatTimes } from '@/lib/store/money/vatAndYearEnd';
import { barPercent, profitFigure } from './bars';
import { enterprisesToOffer } from './enterprises';
import { partCard, partLink, partsToShow, periodFor, profitCaption, type Asked } from './profitAndLoss';
import { sortNudge, type SortCounts } from './sort/sortCounts';

freshFarm();

const opened = new Date('2026-12-17');
const asked = { from: '2024-04-06', to: '2025-04-05', label: 'Tax year 24/25' };

test.each<[Asked, string, string, string]>([
  [{}, 'tax', '2026-04-06 2027-04-05', ' so far this tax year (26/27)'],
  [{}, '03', '2026-04-01 2027-03-31', ' so far this farm year (to 31 mar 2027)'],
  [asked, '03', '2024-04-06 2025-04-05', ' for the tax year 24/25'],
  [{ ...asked, label: undefined }, 'tax', '2024-04-06 2025-04-05', ''],
  // An address with one day, with a day that the calendar lacks, with words, or with its days the wrong way round.
  [{ ...asked, to: undefined }, 'tax', '2026-04-06 2027-04-05', ' so far this tax year (26/27)'],
  [{ ...asked, from: '2024-02-30' }, 'tax', '2026-04-06 2027-04-05', ' so far this tax year (26/27)'],
  [{ ...asked, to: ['2025-04-05', '../x'] }, 'tax', '2026-04-06 2027-04-05', ' so far this tax year (26/27)'],
  [{ ...asked, from: asked.to, to: asked.from }, 'tax', '2026-04-06 2027-04-05', ' so far this tax year (26/27)'],
])('the address asks for %o, the year end is "%s"', async (address, yearEnd, days, caption) => {
  await setYearEnd(yearEnd);
  const period = await periodFor(address, opened);
  expect(`${period.from} ${period.to}`).toBe(days);
  expect(profitCaption(period, { profit: -0.01, vat: vatTimes({ scheme: 'none' }) })).toBe(`Loss${caption}`);
  const flat = ' · with your 4% flat rate addition';
  expect(profitCaption(period, { profit: 0, vat: vatTimes({ scheme: 'flat' }) })).toBe(`Profit${caption}${flat}`);
});

test.each([
  [-12.4, '−£12'],
  [-0.4, '−£0'],
  [0, '£0'],
  [1234567.5, '£1,234,568'],
])('a profit of %f reads %s', (net, figure) => expect(profitFigure(net)).toBe(figure));

test.each([
  [500, 500, 0, 100],
  [0, 500, 0, 0],
  [10, 1000, 10, 2],
  [250, 500, 250, 50],
  [-20, 0, -20, 0],
  [0.5, 0.5, 0, 50],
])('%f of £%f in and £%f out fills %f%% of its track', (amount, moneyIn, moneyOut, percent) =>
  expect(barPercent(amount, moneyIn, moneyOut)).toBe(percent),
);

const part = (name: string, incomeTotal = 0, costsTotal = 0) => ({
  ...{ name, incomeTotal, costsTotal, income: [], costs: [], overheads: [], capital: [] },
});

test('enterprises with money come first, and the whole farm only where something is left to it', () => {
  const names = (parts: ReturnType<typeof part>[], enterprises = [{ id: '1' }]) =>
    partsToShow({ parts }, enterprises).map(({ name }) => name);
  expect(names([part('Beef'), part('Sheep', 0, 5), part('Arable', 9), part('')])).toEqual(['Sheep', 'Arable', 'Beef']);
  expect(names([part('Beef'), part('', 0, 3)])).toEqual(['Beef', '']);
  expect(names([part('')], [])).toEqual(['']);
});

test.each([
  [part('Beef', 0.3, 0.1), true, 0.2, 'After its own costs', 'See where it came from ›'],
  [part('Beef'), true, 0, 'After its own costs', 'Open Beef ›'],
  [
    part('', 5, 6),
    true,
    -1,
    'Overheads, subsidies, and anything not put against an enterprise',
    'See where it came from ›',
  ],
  [part('', 5, 6), false, -1, 'Loss', 'See where it came from ›'],
])('the card of %o, on a farm with enterprises: %s', (shown, hasEnterprises, net, caption, link) => {
  expect(partCard(shown, hasEnterprises)).toMatchObject({ net, caption });
  expect(partLink(shown)).toMatchObject({ link });
});

test.each([
  ['dai', ['Dairy'], 'dai'],
  ['da', ['Dairy', 'Holiday lets'], 'da'],
  [' DAIRY ', ['Dairy'], null],
  ['beef', [], null], // the farm has it
  [' Alpacas', [], 'Alpacas'],
  ['', ['Suckler herd', 'Dairy', 'Sheep', 'Arable', 'Grassland', 'Contracting'], null],
])('"%s" offers %o, and to add %s', (typed, common, own) =>
  expect(enterprisesToOffer(typed, [{ name: 'BEEF' }])).toEqual({ common, own: own || null }),
);

const NONE: SortCounts = { other: 0, otherTotal: 0, dups: 0, invoices: 0, vat: 0 };

test.each<[Partial<SortCounts>, string | undefined, string?]>([
  [{}, undefined],
  [
    { dups: 3, other: 2, otherTotal: 54.2 },
    '3 receipts look like copies',
    'And £54.20 under Other. Let Tovo sort it out ›',
  ],
  [{ dups: 1, vat: 4 }, '1 receipt looks like a copy', 'Counted more than once. Sort it out ›'],
  [{ other: 1, otherTotal: 5, invoices: 1 }, '£5.00 is filed under Other', 'Let Tovo sort it into the right places ›'],
  [{ invoices: 1, vat: 1 }, '1 invoice not sorted', 'The books can only call them "a sale". Say what they were ›'],
  [{ vat: 1 }, '1 with no VAT filled in', "You can't claim back VAT the books don't know about ›"],
])('%o to sort', (counts, first, second) => {
  expect(sortNudge({ ...NONE, ...counts })).toEqual(first ? [first, second] : null);
});
