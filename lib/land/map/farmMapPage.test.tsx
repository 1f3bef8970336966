import { afterEach, expect, test } from 'vitest';
import type { Spot } from '@/lib/device/mapTypes';
import { setAreaUnitNow } from '@/lib/store/land/areaUnit';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { farmMapHtml, type FarmMapContent } from './farmMapPage';

afterEach(() => setAreaUnitNow(''));

type Given<Row> = { [Column in keyof Row]?: Row[Column] | null };
const place = (given: Given<FieldRecord>) =>
  ({ id: 'a', name: 'Top', hazards: null, capacity: null, ...given }) as FieldRecord;
const event = (given: Given<FieldEvent>) =>
  ({ fieldId: 'a', kind: 'spray', happenedOn: '2027-02-01', amount: null, amountUnit: null, ...given }) as FieldEvent;

const textOf = (element: Element | null) => element?.textContent?.replace(/\s+/g, ' ').trim();

/** The page as a browser reads it: each table's rows, where a cell ends in "!" when it is marked. */
function read(content: Partial<FarmMapContent>) {
  const markup = farmMapHtml({ farm: 'Hill Farm', fields: [], events: [], ...content }, '2027-03-05');
  const page = new DOMParser().parseFromString(markup, 'text/html');
  const cellsOf = (row: Element) =>
    [...row.children].map((cell) => textOf(cell) + (cell.querySelector('.amber') ? '!' : ''));
  const [fields, buildings, spread] = [...page.querySelectorAll('tbody')].map((body) => [...body.rows].map(cellsOf));
  return { page, fields, buildings, spread, line: textOf(page.querySelector('p')) };
}

test('a farm without anything on the map says what is missing', () => {
  const { page, fields, buildings, spread, line } = read({});
  expect(page.title).toBe('Farm map — Hill Farm');
  expect(line).toBe('0 fields · made 5 Mar 2027 with Tavrel');
  expect(page.querySelector('img')).toBeNull();
  expect(fields).toEqual([['No fields yet.']]);
  expect(buildings).toEqual([['— none on the map yet: add sheds, slurry stores, clamps, fuel and chemical stores!']]);
  expect(spread).toEqual([['Nothing recorded in the last 12 months.']]);
});

test.each<[Given<FieldRecord>, string[]]>([
  [{}, ['Top', '', '', '', '— check!', '', '12/345/6789']],
  [
    { areaHa: 4, parcelRef: 'SO1', landUse: 'crop', crop: 'Oats', soil: 'Peaty', cph: '98/765/4321' },
    ['TopSO1', '9.9 ac (4.00 ha)', 'CropOats', 'Peaty', '— check!', '', '98/765/4321'],
  ],
  [
    { hazards: '["Stream below","Overhead power line","WATER trough","Bank"]' },
    ['Top', '', '', '', 'Stream below; WATER trough', 'Overhead power line; Bank', '12/345/6789'],
  ],
  [{ name: 'A & <b>B "C"', hazards: '["Pylon"]' }, ['A & <b>B "C"', '', '', '', '— check!', 'Pylon', '12/345/6789']],
])('the field %o', (given, row) => expect(read({ cph: '12/345/6789', fields: [place(given)] }).fields).toEqual([row]));

test.each<[Given<FieldRecord>, string[]]>([
  [{ buildingType: 'lagoon', capacity: 1200 }, ['Top', 'Lagoon', '1,200 m³', '', '']],
  [{ buildingType: 'feed', capacity: 12.5, capacityUnit: 'bags' }, ['Top', 'Feed / grain store', '12.5 bags', '', '']],
  [
    { buildingType: 'chem', capacity: 0, hazards: '["Bund","Fumes"]', notes: 'Locked' },
    ['Top', 'Chemical / medicine store', '', 'Bund; Fumes', 'Locked'],
  ],
])('the building %o', (given, row) => expect(read({ buildings: [place(given)] }).buildings).toEqual([row]));

test('what was spread in the last year is listed, the latest first', () => {
  const events = [
    event({ happenedOn: '2026-03-05', kind: 'lime', amount: 3, amountUnit: 'tonnes' }),
    event({ happenedOn: '2026-03-04' }),
    event({ kind: 'cut' }),
    event({ product: 'Killer', details: '{"rate":"2 l/ha","operator":"Tom","reason":"Docks"}', note: 'Calm' }),
    event({ happenedOn: '2027-03-01', fieldId: 'gone', details: '{', note: 'Calm' }),
    event({ happenedOn: '2027-02-20', fieldId: 'gone', details: '{"field":"Low"}' }),
  ];
  expect(read({ fields: [place({})], events }).spread).toEqual([
    ['1 Mar 2027', '', 'Sprayed', '', '', '', 'Calm'],
    ['20 Feb 2027', 'Low', 'Sprayed', '', '', '', ''],
    ['1 Feb 2027', 'Top', 'Sprayed', 'Killer', '2 l/ha', 'Tom', 'Docks · Calm'],
    ['5 Mar 2026', 'Top', 'Lime', '', '3 tonnes', '', ''],
  ]);
});

test('the line under the title adds the fields up in the farm’s own unit', () => {
  setAreaUnitNow('ha');
  const fields = [place({ areaHa: 1.5 }), place({ id: 'b', areaHa: 2 }), place({ id: 'c' })];
  const { line } = read({ cph: '12/345/6789', fields });
  expect(line).toBe('CPH 12/345/6789 · 3 fields · 3.50 ha · made 5 Mar 2027 with Tavrel');
});

test('the picture has the names written over it, as they are', () => {
  const image = 'data:image/png;base64,AAAA';
  const word = { lines: ['O’Hara &', 'Sons <b>'], at: [100, 50] as Spot, size: 10 };
  const { page } = read({ image, written: { size: [360, 500], words: [word] } });
  const [picture, words] = page.querySelector('.map')!.children;
  expect((picture as HTMLImageElement).src).toBe(image);
  expect(words!.getAttribute('viewBox')).toBe('0 0 360 500');
  const lines = [...words!.querySelectorAll('tspan')].map((line) => [line.textContent, line.getAttribute('y')]);
  expect(lines).toEqual([
    ['O’Hara &', '48.1'],
    ['Sons <b>', '59.1'],
  ]);
});
