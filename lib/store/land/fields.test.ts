import { afterEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { setMeta } from '@/lib/store/meta';
import { areaText, lengthText, loadAreaUnit, setAreaUnitNow } from './areaUnit';
import { deleteField, getField, listBuildings, listFields, nameTaken, saveField } from './fields';
import { hazardItems, hazardKind } from './hazards';
import { bboxOf, centreOf, lengthM, measure, parseGeometry, polygonOf, type Point } from './outlines';

freshFarm();
afterEach(() => setAreaUnitNow(''));

const square = (west: number, south: number, size = 0.001): Point[] => [
  [west, south],
  [west + size, south],
  [west + size, south + size],
  [west, south + size],
];
const outline = polygonOf(square(-2, 52));

test('an outline is measured round its outside, less its holes', () => {
  const { areaHa, perimeterM } = measure(outline);
  expect(areaHa).toBeCloseTo(0.764, 3);
  expect(perimeterM).toBeCloseTo(359.3, 0);

  const hole = polygonOf(square(-1.9998, 52.0002, 0.0002)).coordinates[0]!;
  const holed = measure({ type: 'Polygon', coordinates: [outline.coordinates[0]!, hole] });
  expect(holed.perimeterM).toBe(perimeterM);
  expect(holed.areaHa).toBeCloseTo(areaHa * 0.96, 4);

  const open = square(-2, 52);
  const two = measure({ type: 'MultiPolygon', coordinates: [[open], [open]] });
  expect(two.perimeterM).toBeCloseTo(2 * perimeterM, 6);
  expect(lengthM([[0, 52]])).toBe(0);
  expect(bboxOf([outline])).toEqual([
    [-2, 52],
    [-1.999, 52.001],
  ]);
  expect(centreOf(outline)).toEqual([-1.9995, 52.0005]);
  expect(bboxOf([])).toBeNull();
});

// By the closed formula for the land between two parallels on the WGS84 ellipsoid.
test.each([
  ['Cornwall', 50.1, 0.002, 3.183229],
  ['Yorkshire', 54.5, 0.003, 6.490356],
  ['Caithness', 58.5, 0.002, 2.59774],
])('a field in %s is as large as the land register has it', (_, south, size, hectares) => {
  const { areaHa } = measure(polygonOf(square(-3, south, size)));
  expect(Math.abs(areaHa / hectares - 1)).toBeLessThan(0.0001);
});

test.each([
  null,
  '',
  '{',
  '5',
  '{"type":"Point","coordinates":[1,2]}',
  '{"type":"Polygon","coordinates":[[null]]}',
  '{"type":"MultiPolygon","coordinates":[[]]}',
])('stored %s is no outline', (geometry) => expect(parseGeometry({ geometry })).toBeNull());

test('a field keeps its measures until its outline changes', async () => {
  const geometry = JSON.stringify(outline);
  const field = await saveField({ name: 'Top', geometry, areaHa: 99, crop: 'Barley' });
  expect(field).toMatchObject({ areaHa: measure(outline).areaHa, soil: null });

  await saveField({ id: field.id, areaHa: 2 });
  const renamed = await saveField({ id: field.id, name: 'Top field', crop: null, soil: undefined, createdAt: 'later' });
  expect(renamed).toEqual({ ...field, name: 'Top field', areaHa: 2, crop: null });
  expect(await getField(field.id)).toEqual(renamed);

  const larger = JSON.stringify(polygonOf(square(-2, 52, 0.002)));
  expect((await saveField({ id: field.id, geometry: larger })).areaHa).toBeCloseTo(4 * field.areaHa!, 3);
  await deleteField(field.id);
  expect(await getField(field.id)).toBeNull();
});

test('lists leave out buildings and archived fields unless asked for', async () => {
  const field = await saveField({ name: 'bottom' });
  await saveField({ name: 'Archived', archived: 1 });
  await saveField({ name: 'Barn', kind: 'building' });
  await saveField({ name: 'Acre', kind: 'field' });
  const names = (rows: { name: string }[]) => rows.map(({ name }) => name);
  expect(names(await listFields())).toEqual(['Acre', 'bottom']);
  expect(names(await listBuildings())).toEqual(['Barn']);
  expect(names(await listFields(true, 'all'))).toEqual(['Acre', 'Archived', 'Barn', 'bottom']);

  expect(await nameTaken(' BARN ')).toBe(true);
  expect(await nameTaken('Bottom', field.id)).toBe(false);
  expect(await nameTaken('archived')).toBe(false);
});

test.each([
  ['Overhead power line', 'power'],
  ['Electric fence', 'electric'],
  ['Cattle trough', 'trough'],
  ['Trough by the stream', 'water'],
  ['Soft ground', 'wet'],
  ['Gate', 'other'],
])('%s is a hazard of kind %s', (label, kind) => expect(hazardKind(label)).toBe(kind));

test('hazards are read from labels and objects alike, and from nothing else', () => {
  const hazards = JSON.stringify(['Pylon', { label: 'Spring', at: [1, 2] }, null, { label: 'Edge', kind: 'bank' }]);
  expect(hazardItems({ hazards })).toEqual([
    { label: 'Pylon', kind: 'power' },
    { label: 'Spring', kind: 'source', at: [1, 2] },
    { label: 'Edge', kind: 'bank' },
  ]);
  expect(hazardItems({ hazards: '{"label":"Spring"}' })).toEqual([]);
  const misplaced = '[{"label":"Well","at":[1,null]},{"label":"Ditch","line":[[1,2],[200,3]]}]';
  expect(hazardItems({ hazards: misplaced })).toEqual([
    { label: 'Well', kind: 'source' },
    { label: 'Ditch', kind: 'water' },
  ]);
});

test('areas read in the unit that the farm has chosen', async () => {
  expect([areaText(4.05), areaText(50), areaText(0)]).toEqual(['10.0 ac (4.05 ha)', '124 ac (50.00 ha)', '']);
  await setMeta('areaUnit', 'ac');
  await loadAreaUnit();
  expect(areaText(40.5)).toBe('100 ac');
  setAreaUnitNow('ha');
  expect(areaText(4.05)).toBe('4.05 ha');
  expect(lengthText(250.4)).toBe('250 m (274 yd)');
});
