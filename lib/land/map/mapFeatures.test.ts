import { expect, test } from 'vitest';
import { lengthM, type Point } from '@/lib/store/land/outlines';
import { hazardFeatures, outlinedOf, pointsPerMetre } from './mapFeatures';

type Feature = { geometry: { type: string; coordinates: never }; properties: Record<string, unknown> };

test('a metre on the ground is as wide on the screen as the map is drawn there', () => {
  // At 60° north a parallel is half as long as the equator: 20,037,508 m on 512 points at zoom 0. 20 m at zoom 19:
  expect(pointsPerMetre(60) * 2 ** 19 * 20).toBeCloseTo(267.94, 1);
});

test('only what nothing may be spread near has a zone: 10 m either side of water, 50 m round a spring', () => {
  const line: Point[] = [
    [-2.5, 60],
    [-2.49, 60],
  ];
  const at: Point = [-2.5, 52.5];
  const { features } = hazardFeatures([
    { kind: 'water', label: 'Brook', line },
    { kind: 'power', label: 'Power line', line },
    { kind: 'source', label: 'Spring', at },
    { kind: 'trough', label: 'Trough', at },
    { kind: 'water', label: 'Nowhere', line: [at] },
  ]);
  const drawn = (features as Feature[]).map(({ geometry, properties }) => [properties.label, geometry.type]);
  expect(drawn).toEqual([
    ['Brook', 'LineString'],
    ['Power line', 'LineString'],
    ['Spring', 'Polygon'],
    ['Spring', 'Point'],
    ['Trough', 'Point'],
  ]);
  const [brook, power, ring] = features as [Feature, Feature, Feature];
  expect((brook.properties.band as number) * 2 ** 19).toBeCloseTo(267.94, 1);
  expect(power.properties.band).toBe(0);
  for (const point of (ring.geometry.coordinates as Point[][])[0]!) expect(lengthM([at, point])).toBeCloseTo(50, 0);
});

test('what has no outline, or one that doesn’t read, is left off the map', () => {
  const rows = [
    '{"type":"Polygon","coordinates":[[[0,0],[1,0],[1,1],[0,0]]]}',
    null,
    '',
    '{"type":',
    '{"type":"Polygon"}',
  ];
  expect(outlinedOf(rows.map((geometry, i) => ({ id: `${i}`, name: 'Field', geometry }))).map(({ id }) => id)).toEqual([
    '0',
  ]);
});
