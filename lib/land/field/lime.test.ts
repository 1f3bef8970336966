import { expect, test } from 'vitest';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { limeStatus, limeTarget, soilOf, soilText } from './lime';

const NOW = new Date('2027-04-20T07:00:00Z');
const event = (
  kind: FieldEvent['kind'],
  happenedOn: string,
  details: object | null = null,
  crop: string | null = null,
) =>
  ({
    fieldId: 'f',
    kind,
    happenedOn,
    details: details && JSON.stringify(details),
    crop,
    product: null,
    amount: null,
  }) as FieldEvent;
const field = (landUse: FieldRecord['landUse'], soil: FieldRecord['soil'] = null) =>
  ({ id: 'f', landUse, soil, crop: null }) as FieldRecord;

test.each([
  ['{"ph":6.25,"p":" 2 ","k":0,"mg":""}', 'pH 6.3 · P 2 · K 0'],
  ['{"ph":9.6,"mg":"3-"}', 'Mg 3-'],
  ['{"ph":"6.2","p":" "}', ''],
  ['{"ph":6', ''],
  [null, ''],
])('a soil test with %s reads “%s”', (details, text) => {
  expect(soilText(soilOf({ kind: 'soil_test', details }))).toBe(text);
  expect(soilOf({ kind: 'note', details })).toBeNull();
});

test.each<[FieldRecord['landUse'], string | null, string, number]>([
  ['crop', null, 'arable land', 6.5],
  [null, 'Winter barley', 'arable land', 6.5],
  [null, 'Herbal ley', 'grassland', 6],
  ['grazing', 'Winter wheat', 'grassland', 6],
  [null, null, 'grassland', 6],
])('land in use for %s with %s is %s, which wants pH %d', (landUse, crop, under, ph) => {
  const sown = [event('sown', '2026-10-01', null, crop)];
  expect(limeTarget(field(landUse), sown, NOW)).toEqual({ ph, under });
  const peat = limeTarget(field(landUse, 'Peaty'), sown, NOW).ph;
  expect(peat).toBe(under === 'grassland' ? 5.3 : 5.8);
});

const test27 = (ph: number) => [event('soil_test', '2027-02-01', { ph })];

test.each<[string, FieldRecord, FieldEvent[], string, string]>([
  [
    'no test',
    field('crop'),
    [event('soil_test', '2027-02-01', { p: 2 }), event('lime', '2027-02-02')],
    'No pH test',
    'No soil pH on record. Add the last soil test to the field’s history.',
  ],
  [
    'limed since',
    field('crop'),
    [event('lime', '2026-09-02'), event('lime', '2027-02-02'), ...test27(5)],
    'Limed Feb 2027',
    'Limed in Feb 2027, after the pH 5.0 test of Feb 2027. Test again in a year or two to see where it’s got to.',
  ],
  [
    'limed on the same day',
    field('crop'),
    [event('lime', '2027-02-01'), ...test27(6.5)],
    'pH 6.5',
    'Soil pH 6.5 (tested Feb 2027). That’s at or above the 6.5 RB209 wants for arable land.',
  ],
  [
    'tested more than five years ago',
    field('crop'),
    [event('soil_test', '2022-04-18', { ph: 6 }), event('soil_test', '2020-04-18', { ph: 7 })],
    'pH 6.0 · 2022',
    'The last soil test was Apr 2022 (pH 6.0). RB209 says test every 3 to 5 years, so it’s due one.',
  ],
  [
    'a little low',
    field('crop'),
    test27(6.2),
    'pH 6.2 · wants 6.5',
    'Soil pH 6.2 (tested Feb 2027), a little under the 6.5 RB209 wants for arable land. Worth liming before it drops further.',
  ],
  [
    'low',
    field('grazing'),
    test27(5.6),
    'pH 5.6 · wants 6.0',
    'Soil pH 5.6 (tested Feb 2027), well under the 6.0 RB209 wants for grassland. It needs lime: the soil report or your agronomist gives how much.',
  ],
])('%s', (_, land, events, badge, line) => expect(limeStatus(land, events, NOW)).toMatchObject({ badge, line }));

test.each<[FieldRecord, number]>([
  [field('crop'), 6.2],
  [field('grazing'), 5.7],
  [field('crop', 'Peaty'), 5.5],
  [field('grazing', 'Peaty'), 5],
])('%o is a little low down to pH %d', (land, ph) => {
  expect(limeStatus(land, test27(ph), NOW).label).toBe('A little low');
  expect(limeStatus(land, test27(ph - 0.01), NOW).label).toBe('Needs lime');
});
