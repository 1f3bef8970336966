import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { cropColour } from '@/lib/land/crops/cropColour';
import { cropNow } from '@/lib/land/crops/cropNow';
import { COMMON_CROPS } from '@/lib/land/crops/crops';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { setMeta } from '@/lib/store/meta';
import { byCrop, byLastJob, byLime, byRest, savedColourBy, saveColourBy } from './colourings';

process.env.TZ = 'Europe/London';

freshFarm();

const NOW = new Date('2027-04-20T07:00:00Z');
const field = (id: string, more: Partial<FieldRecord> = {}) =>
  ({ id, areaHa: 5, crop: null, landUse: null, soil: null, ...more }) as FieldRecord;
const event = (fieldId: string, kind: FieldEvent['kind'], happenedOn: string, more: Partial<FieldEvent> = {}) =>
  ({
    fieldId,
    kind,
    happenedOn,
    crop: null,
    product: null,
    amount: null,
    note: null,
    details: null,
    createdAt: '',
    ...more,
  }) as FieldEvent;

test.each<[string, Partial<FieldRecord>, FieldEvent[], string | null]>([
  [
    'sown, over a plan',
    {},
    [event('f', 'sown', '2026-10-01', { crop: 'oats' }), event('f', 'planned', '2027-01-01', { crop: 'Peas' })],
    'Oats',
  ],
  ['sown 399 days ago', {}, [event('f', 'sown', '2026-03-17', { crop: 'Kale' })], 'Kale'],
  ['sown 400 days ago', { crop: 'Maize' }, [event('f', 'sown', '2026-03-16', { crop: 'Kale' })], 'Maize'],
  ['planned', { crop: 'Maize' }, [event('f', 'planned', '2027-01-01', { crop: 'Peas' })], 'Peas, planned'],
  ['planned for another year', { landUse: 'hay' }, [event('f', 'planned', '2028-01-01', { crop: 'Peas' })], 'Grass'],
  ['harvested last year', { crop: 'Wheat' }, [event('f', 'harvest', '2026-08-10', { crop: 'wheat' })], null],
  ['harvested two years ago', { crop: 'Wheat' }, [event('f', 'harvest', '2025-08-10', { crop: 'wheat' })], 'Wheat'],
  [
    'another crop harvested',
    { crop: ' spring barley ' },
    [event('f', 'harvest', '2026-08-10', { crop: 'wheat' })],
    'Spring barley',
  ],
  ['nothing known', { landUse: 'mixed', crop: ' ' }, [], null],
])('the crop now: %s', (_, more, events, crop) => {
  const current = cropNow(field('f', more), events, 2027, NOW);
  expect(current && current.crop + (current.planned ? ', planned' : '')).toBe(crop);
});

test('each common crop has its own colour, and others one of the spare ones', () => {
  expect(Object.fromEntries(COMMON_CROPS.map((crop) => [crop, cropColour(crop)]))).toEqual({
    'Winter wheat': '#FFD54F',
    'Spring wheat': '#FFE082',
    'Winter barley': '#FFF176',
    'Spring barley': '#FFF59D',
    Oats: '#D7CCC8',
    'Oilseed rape': '#DCE775',
    Beans: '#A1887F',
    Peas: '#9CCC65',
    Maize: '#FFCC80',
    Potatoes: '#F48FB1',
    'Sugar beet': '#CE93D8',
    'Fodder beet': '#BA68C8',
    'Grass ley': '#AED581',
    'Herbal ley': '#4DB6AC',
    Wholecrop: '#E6EE9C',
    'Stubble turnips': '#9575CD',
    Kale: '#9575CD',
    'Fallow / cover crop': '#B0BEC5',
  });
  expect(['Rye', 'Linseed', 'Triticale', 'Quinoa'].map(cropColour)).toEqual([
    '#80DEEA',
    '#80DEEA',
    '#90CAF9',
    '#F8BBD0',
  ]);
  const spare = ['#80DEEA', '#90CAF9', '#FFAB91', '#C5E1A5', '#B39DDB', '#F8BBD0'];
  for (const crop of ['Pears', 'Grapes', 'Parsley']) expect(spare).toContain(cropColour(crop));
});

test('the legend counts the fields, the most first, then by name', () => {
  const crops = ['wheat', 'Beans', 'Wheat', 'Wheat', 'Apples', null];
  const fields = crops.map((crop, i) => field(`${i}`, { crop }));
  const { tints, badges, key } = byCrop(fields, [event('1', 'planned', '2027-01-01', { crop: 'Beans' })], NOW);
  expect(key.map(({ label, count }) => [label, count])).toEqual([
    ['Wheat', 3],
    ['Apples', 1],
    ['Beans', 1],
  ]);
  expect(badges).toEqual({ 0: 'Wheat', 1: 'Beans · planned', 2: 'Wheat', 3: 'Wheat', 4: 'Apples' });
  expect(tints).toMatchObject({ 0: '#FFE082', 1: '#A1887F' });
  expect(tints).not.toHaveProperty('5');
});

test.each<[string, FieldEvent[], string | undefined]>([
  ['none after today', [event('f', 'spray', '2027-04-21'), event('f', 'cut', '2027-04-20')], 'Cut · today'],
  ['yesterday, early in the morning', [event('f', 'spray', '2027-04-19')], 'Sprayed · 1d'],
  ['13 days ago', [event('f', 'topped', '2027-04-07')], 'Topped · 13d'],
  ['14 days ago', [event('f', 'muck', '2027-04-06')], 'Slurry or muck · 2wk'],
  ['60 days ago', [event('f', 'lime', '2027-02-19')], 'Limed · 2mo'],
  ['365 days ago', [event('f', 'reseeded', '2026-04-20')], 'Drilled · 12mo'],
  ['366 days ago', [event('f', 'reseeded', '2026-04-19')], undefined],
  ['no job', [event('f', 'note', '2027-04-19'), event('f', 'planned', '2027-01-01')], undefined],
  [
    'two on a day',
    [
      event('f', 'fertiliser', '2027-04-19', { createdAt: '2' }),
      event('f', 'harvest', '2027-04-19', { createdAt: '1' }),
    ],
    'Fertiliser · 1d',
  ],
  ['cultivated', [event('f', 'job', '2027-04-19', { note: 'Power harrow and roll' })], 'Ploughed or cultivated · 1d'],
  ['min-tilled', [event('f', 'job', '2027-04-19', { product: 'Min-till' })], 'Ploughed or cultivated · 1d'],
  ['fenced', [event('f', 'job', '2027-04-19', { note: 'Fencing by Carroll & Sons — discussed it' })], 'Other job · 1d'],
])('the last job: %s', (_, events, badge) => expect(byLastJob([field('f')], events, NOW).badges['f']).toBe(badge));

test('a job done just after midnight in summer is the last one at once', () =>
  expect(byLastJob([field('f')], [event('f', 'spray', '2027-07-10')], new Date('2027-07-09T23:30Z')).badges['f']).toBe(
    'Sprayed · today',
  ));

test('a field is coloured by its rest once it was grazed', () => {
  const stay = {
    id: '1',
    fieldId: 'f',
    groupKey: '',
    headCount: 1,
    inOn: '2027-04-01',
    outOn: '2027-04-10',
    createdAt: '',
    animalIds: null,
  };
  const context = { stays: [stay], groups: [], cuts: [], factor: 1, rain48: null };
  expect(byRest([field('f'), field('g')], context, NOW)).toEqual({
    tints: { f: '#EF9A9A' },
    badges: { f: 'Resting 10d' },
    key: [{ label: 'Resting', colour: '#EF9A9A', count: 1 }],
  });
});

test('the lime colouring begins with the farm’s first soil pH', () => {
  const fields = [field('f', { landUse: 'crop' }), field('g'), field('h')];
  const soil = (ph: number) => [event('f', 'soil_test', '2027-04-01', { details: JSON.stringify({ ph, p: 2 }) })];
  expect(byLime(fields, soil(9.6), NOW)).toEqual({ tints: {}, badges: {}, key: [] });
  expect(byLime(fields, soil(6), NOW)).toEqual({
    tints: { f: '#EF9A9A', g: '#9E9E9E', h: '#9E9E9E' },
    badges: { f: 'pH 6.0 · wants 6.5', g: 'No pH test', h: 'No pH test' },
    key: [
      { label: 'No pH test', colour: '#9E9E9E', count: 2 },
      { label: 'Needs lime', colour: '#EF9A9A', count: 1 },
    ],
  });
});

test('the phone remembers what the map was coloured by', async () => {
  expect(await savedColourBy()).toBe('stock');
  await saveColourBy('lime');
  expect(await savedColourBy()).toBe('lime');
  await setMeta('mapColourBy', 'height');
  expect(await savedColourBy()).toBe('stock');
});
