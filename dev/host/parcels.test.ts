import { expect, test } from 'vitest';
import { isIn, measure, type Polygon } from '@/lib/store/land/outlines';
import { chanceFrom } from '../chance';
import { farmOf, fieldAround } from './parcels';

test('the made-up parcels fill the land with shared hedges: each place on a farm lies in one of them', () => {
  const parcels = farmOf('106123456');
  expect(farmOf('106123456')).toEqual(parcels);
  expect(new Set(parcels.map(({ ref }) => ref)).size).toBe(parcels.length);
  const chance = chanceFrom(1);
  const rings = parcels.map(({ geometry }) => (geometry as Polygon).coordinates[0]!);
  const [west, south] = rings[0]![0]!;
  let found = 0;
  for (let i = 0; i < 300; i++) {
    const place: [number, number] = [west + chance() * 0.01, south + chance() * 0.01];
    const around = rings.filter((ring) => isIn(ring, place));
    expect(around.length).toBeLessThanOrEqual(1);
    const field = fieldAround(place);
    if (!field) continue; // a wood or a lake
    expect(field.coordinates).toEqual(around);
    found++;
  }
  expect(found).toBeGreaterThan(200);
  const sizes = farmOf('900000000').map(({ geometry }) => measure(geometry).areaHa);
  expect(Math.min(...sizes)).toBeLessThan(0.2);
  expect(Math.max(...sizes)).toBeGreaterThan(15);
});
