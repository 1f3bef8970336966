import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addFieldEvent, listFieldEvents, type FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { cropNow, unsaidCrop } from './cropNow';
import { cropHistory, cropYearOf, growing, planYear, setPlan, tonnesPerHa, type CropYear } from './crops';
import { rankings } from './rankings';
import { rotationWarnings } from './rotation';

freshFarm();

const top = { id: 'top', areaHa: 5 } as FieldRecord;
const low = { id: 'low', areaHa: null } as FieldRecord;
const event = (kind: FieldEvent['kind'], happenedOn: string, more: Partial<FieldEvent> = {}) =>
  ({
    id: kind + happenedOn,
    fieldId: 'top',
    crop: null,
    product: null,
    amount: null,
    kind,
    happenedOn,
    ...more,
  }) as FieldEvent;
const yielded = (year: number, crop: string, amount: number, fieldId = 'top') =>
  event('harvest', `${year}-08-10`, { crop, amount, amountUnit: 't/ha', fieldId });

test('sowings count for the next harvest from July on, plans from August on', () => {
  expect(['2025-09-20', '2026-06-30', '2026-07-01'].map(cropYearOf)).toEqual([2026, 2026, 2027]);
  expect([new Date(2026, 6, 31, 23), new Date(2026, 7, 1), new Date(2027, 0, 1)].map(planYear)).toEqual([
    2026, 2027, 2027,
  ]);
});

test.each([
  [3.5, 't/acre', 5, 8.648689],
  [40, 't total', 5, 8],
  [40, 't total', null, null],
  [7, 'T/ha', null, 7],
  [120, 'bales', 5, null],
  [null, 't/ha', 5, null],
])('%s %s on %s ha is %s t/ha', (amount, amountUnit, areaHa, tHa) => {
  const found = tonnesPerHa({ amount, amountUnit }, areaHa);
  expect(found && Number(found.toFixed(6))).toBe(tHa);
});

const short = ({ year, crop, sownOn, harvestedOn, planned }: CropYear) =>
  [year, crop, sownOn, harvestedOn, planned ? 'planned' : ''].join(' ').trim();

test.each<[string, FieldEvent[], string[]]>([
  [
    'a sowing and its harvest are one entry, which keeps its name',
    [event('harvest', '2026-08-10', { crop: 'Barley' }), event('sown', '2025-09-20', { crop: ' Oats ' })],
    ['2026 Oats 2025-09-20 2026-08-10'],
  ],
  [
    'a harvest after the new year is another entry if it names its crop',
    [
      event('sown', '2026-04-10', { crop: 'Kale' }),
      event('harvest', '2027-01-15', { crop: 'Kale' }),
      event('harvest', '2028-01-15'),
    ],
    ['2026 Kale 2026-04-10', '2027 Kale  2027-01-15'],
  ],
  [
    'but it is last year’s where this year’s crop was sown only after it',
    [
      event('harvest', '2027-08-15'),
      event('sown', '2027-03-10', { crop: 'Oats' }),
      event('harvest', '2027-01-15', { crop: 'Sugar beet' }),
      event('sown', '2026-04-10', { crop: 'Sugar beet' }),
    ],
    ['2026 Sugar beet 2026-04-10 2027-01-15', '2027 Oats 2027-03-10 2027-08-15'],
  ],
  [
    'rye that made way for maize gives its yield to neither the maize nor last year’s wheat',
    [
      event('sown', '2027-05-20', { crop: 'Maize' }),
      event('harvest', '2027-05-20', { crop: 'Rye' }),
      event('sown', '2026-09-10', { crop: 'Rye' }),
      event('sown', '2025-10-01', { crop: 'Winter wheat' }),
    ],
    ['2026 Winter wheat 2025-10-01', '2027 Maize 2027-05-20'],
  ],
  [
    'what a contractor drilled is what was planned for that harvest, and nothing where nothing was',
    [event('sown', '2027-10-10'), event('planned', '2027-01-01', { crop: 'Oats' }), event('sown', '2026-10-10')],
    ['2027 Oats 2026-10-10'],
  ],
  [
    'the last sowing stands; only a reseeding needs no crop',
    [
      event('reseeded', '2026-04-12'),
      event('sown', '2026-04-10', { crop: 'Oats' }),
      event('sown', '2026-05-01'),
      event('sown', '', { crop: 'Oats' }),
    ],
    ['2026 Grass ley 2026-04-12'],
  ],
  [
    'a plan gives way to what grew, and to the plan before it in the list',
    [
      event('planned', '2027-01-01', { crop: 'Peas' }),
      event('planned', '2027-05-01', { crop: 'Beans' }),
      event('planned', '2026-01-01', { crop: 'Peas' }),
      event('sown', '2025-09-20', { crop: 'Oats' }),
      event('sown', '2025-09-20', { crop: 'Rye', fieldId: 'low' }),
    ],
    ['2026 Oats 2025-09-20', '2027 Peas   planned'],
  ],
])('%s', (_, events, years) => expect(cropHistory(top, events).map(short)).toEqual(years));

test('a harvest in bales has its text and no yield a hectare', () => {
  const bales = event('harvest', '2026-08-10', { crop: 'Wholecrop', amount: 120, amountUnit: 'bales' });
  expect(cropHistory(top, [bales])[0]).toMatchObject({ tHa: null, yieldText: '120 bales' });
});

const wheat = event('sown', '2025-10-02', { crop: 'Winter wheat' });
const barley = event('sown', '2026-10-05', { crop: 'Winter barley' });
const ley = event('reseeded', '2025-09-01');
const beet = event('sown', '2026-04-20', { crop: 'Fodder beet' });
const planned = (year: number, crop: string) => event('planned', `${year}-01-01`, { crop });
test.each<[string, string | null, FieldEvent[], string, string]>([
  ['what the field grows, where no sowing was recorded', ' Oats ', [], '2026-08-10', 'Oats'],
  ['nothing, where nobody said what grows', null, [], '2026-08-10', ''],
  [
    'what was sown, though the next crop is in the ground by now',
    'Winter barley',
    [barley, wheat],
    '2026-08-10',
    'Winter wheat',
  ],
  ['nothing, where only the next crop is known', 'Winter barley', [barley], '2026-08-10', ''],
  ['the ley, also in its second cut', 'Winter wheat', [ley, event('harvest', '2026-05-20')], '2026-07-10', 'Grass ley'],
  [
    'what was planned for that year, and not what grew before',
    'Winter wheat',
    [planned(2027, 'Oats'), event('harvest', '2026-08-01'), wheat],
    '2027-08-10',
    'Oats',
  ],
  ['what was planned for that year, in June too', null, [planned(2027, 'Potatoes')], '2027-06-10', 'Potatoes'],
  ['what the field grows, where the last sowing was years ago', 'Oats', [wheat], '2027-08-10', 'Oats'],
  ['nothing, where what the field grew was harvested before', 'Oats', [yielded(2026, 'Oats', 6)], '2027-08-10', ''],
  ['the grass that grows on', 'Pasture', [yielded(2026, 'Pasture', 6)], '2027-08-10', 'Pasture'],
  ['the ley, also in its third year', 'Winter wheat', [ley], '2028-06-10', 'Grass ley'],
  ['what was planned in a ley’s place', null, [planned(2028, 'Oats'), ley], '2028-08-10', 'Oats'],
  [
    'what was lifted before New Year, too, and not what comes next',
    'Fodder beet',
    [planned(2027, 'Oats'), event('harvest', '2026-11-10'), beet],
    '2027-01-20',
    'Fodder beet',
  ],
  [
    'nothing, where a contractor drilled and nothing was planned',
    'Kale',
    [event('sown', '2026-09-10'), event('sown', '2026-07-05', { crop: 'Kale' })],
    '2027-07-20',
    '',
  ],
])('a harvest is of %s', (_, crop, events, day, harvested) =>
  expect(unsaidCrop('harvest', { ...top, crop }, events, day)).toBe(harvested),
);

test('a sowing is of the crop that was planned for its harvest, never of what grew there before', () => {
  const plan = event('planned', '2027-01-01', { crop: 'Beans' });
  const sown = (events: FieldEvent[], day: string) => unsaidCrop('sown', { ...top, crop: 'Oats' }, events, day);
  expect([sown([plan], '2026-10-01'), sown([plan], '2026-04-01'), sown([], '2026-10-01')]).toEqual(['Beans', '', '']);
  const lifted = event('harvest', '2027-01-15', { crop: 'Fodder beet' });
  expect([sown([plan, lifted], '2027-03-10'), sown([plan, barley], '2027-03-10')]).toEqual(['Beans', '']);
  expect(unsaidCrop('reseeded', { ...top, crop: 'Oats' }, [], '2026-10-01')).toBe('Grass ley');
});

test('grass grows on after it was cut, and corn does not', () => {
  const now = (crop: string, harvested = crop) =>
    cropNow({ ...top, crop }, [event('harvest', '2026-06-01', { crop: harvested })], 2026, new Date(2026, 6, 1))?.crop;
  expect([now('Permanent pasture'), now('Grass ley'), now('Winter barley')]).toEqual([
    'Permanent pasture',
    'Grass ley',
    undefined,
  ]);
});

test('beet that was lifted after New Year grows no more', () => {
  const lifted = event('harvest', '2027-01-15', { crop: 'Fodder beet' });
  const now = (events: FieldEvent[], day: string) =>
    cropNow({ ...top, crop: 'Fodder beet' }, events, 2027, new Date(day))?.crop;
  expect(now([beet], '2027-01-10')).toBe('Fodder beet');
  expect(now([lifted, beet], '2027-01-20')).toBeUndefined();
  const oats = event('sown', '2027-03-10', { crop: 'Oats' });
  expect(now([oats, lifted, beet], '2027-03-20')).toBe('Oats');
});

test('a new plan takes the place of all earlier ones of its year, or leaves them be', async () => {
  await addFieldEvent({ fieldId: 'top', kind: 'planned', happenedOn: '2027-03-05', crop: 'Peas' });
  await addFieldEvent({ fieldId: 'top', kind: 'planned', happenedOn: '2027-01-01', crop: 'Beans' });
  await addFieldEvent({ fieldId: 'top', kind: 'planned', happenedOn: '2028-01-01', crop: 'Oats' });
  await addFieldEvent({ fieldId: 'low', kind: 'planned', happenedOn: '2027-01-01', crop: 'Oats' });
  await wholeOrNot(() => setPlan(top, 2027, ' Kale '));
  const plans = async () => (await listFieldEvents('top')).map(({ crop, happenedOn }) => `${crop} ${happenedOn}`);
  expect(await plans()).toEqual(['Oats 2028-01-01', 'Kale 2027-01-01']);

  await setPlan(top, 2027, ' ');
  expect(await plans()).toEqual(['Oats 2028-01-01']);
  expect(await listFieldEvents('low')).toHaveLength(1);
});

const THIRD = 'Third wheat running — take-all is worst now; expect yields well down.';
const SECOND = 'Second wheat — take-all risk; second wheats often yield around 10% less.';

test.each<[string, Record<number, string>, string[]]>([
  ['Winter wheat', { 2025: 'Spring wheat', 2026: 'Winter wheat' }, [THIRD]],
  ['Winter wheat', { 2025: 'Oats', 2026: 'Winter wheat' }, [SECOND]],
  ['Winter wheat', { 2025: 'Winter wheat' }, []],
  [
    'Oats',
    { 2026: 'oats' },
    ['Oats after oats — the same cereal twice carries its diseases over. Consider a break crop.'],
  ],
  ['Oats', { 2026: 'Winter barley' }, []],
  ['Rye', { 2026: 'Rye' }, ['Rye after Rye — the same cereal twice carries its diseases over. Consider a break crop.']],
  ['Italian ryegrass', { 2026: 'Italian ryegrass' }, []],
  [
    'Oilseed rape',
    { 2023: 'Kale', 2024: 'Kale' },
    ['Kale here in 2024 — leave at least three years between brassicas (clubroot, disease).'],
  ],
  [
    'Oilseed rape',
    { 2025: 'OSR' },
    ['OSR here in 2025 — leave at least three years between brassicas (clubroot, disease).'],
  ],
  ['Oilseed rape', { 2023: 'Kale' }, []],
  ['Beans', { 2023: 'Peas' }, ['Peas here in 2023 — leave around five years between pulses (foot rots).']],
  ['Pears', { 2026: 'Pears' }, []],
  ['Grapes', { 2026: 'Grapes' }, []],
  ['Seed potatoes', { 2023: 'Potatoes' }, ['Potatoes here in 2023 — a short gap builds up potato cyst nematode.']],
  ['Potatoes', { 2022: 'Potatoes', 2027: 'Potatoes' }, []],
])('%s in 2027 after %o', (crop, grown, warnings) => {
  const sown = Object.entries(grown).map(([year, name]) => event('sown', `${year}-03-01`, { crop: name }));
  const planned = event('planned', '2026-01-01', { crop });
  expect(rotationWarnings(cropHistory(top, [...sown, planned]), 2027, crop)).toEqual(warnings);
});

test('fields are ranked by their mean yield, and a farm’s mean counts every harvest', () => {
  const events = [
    yielded(2025, 'Lupins', 3),
    yielded(2025, 'winter wheat', 6, 'low'),
    yielded(2024, 'Winter wheat', 8),
    yielded(2026, 'Winter wheat', 10),
  ];
  expect(rankings([low, top], events)).toEqual([
    {
      crop: 'Winter wheat',
      rows: [
        { field: top, avg: 9, years: 2 },
        { field: low, avg: 6, years: 1 },
      ],
      farmAvg: 8,
      typical: 8.2,
    },
    { crop: 'Lupins', rows: [{ field: top, avg: 3, years: 1 }], farmAvg: 3, typical: null },
  ]);
});

test('potatoes are growing in their own year and the next, planned or sown', () => {
  const events = [event('planned', '2027-01-01', { crop: 'Seed potatoes' })];
  const years = [2026, 2027, 2028, 2029].filter((year) => growing([low, top], events, /potato/i, year));
  expect(years).toEqual([2027, 2028]);
  expect(growing([low], events, /potato/i, 2027)).toBe(false);
});
