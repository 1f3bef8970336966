import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { outlineAt, parcelsOf, type Parcel } from './parcels';

freshFarm();
const host = freshHost();

const ring = [
  [-2.99, 52.19],
  [-2.98, 52.19],
  [-2.98, 52.2],
  [-2.99, 52.19],
];
const geometry = { type: 'Polygon', coordinates: [ring] } as Parcel['geometry'];

test('the field around a point comes with its outline; where none is known there is none, and what doesn’t read is an error', async () => {
  const outline = await outlineAt([-2.984, 52.193]);
  expect(outline?.coordinates[0]!.length).toBeGreaterThan(4);
  expect(await outlineAt([2.35, 48.85])).toBeNull();
  const lane = ring.map(([lng, lat]) => [lng! - 0.1, lat]);
  host.answers.fieldAt = { geometry: { type: 'MultiPolygon', coordinates: [[lane], [ring]] } as never };
  expect(await outlineAt([-2.984, 52.193])).toEqual(geometry);
  host.answers.fieldAt = {};
  expect(await outlineAt([-2.984, 52.193])).toBeNull();
  for (const coordinates of [[], [[]], [ring.slice(0, 2)], [[[332500, 255800]]], 'POLYGON']) {
    host.answers.fieldAt = { geometry: { type: 'Polygon', coordinates } as never };
    await expect(outlineAt([-2.984, 52.193])).rejects.toThrow('can’t be read');
  }
});

test('parcels that no map could show are left out, and so is what isn’t a text', async () => {
  const parcels = [null, { ref: 'SO1', geometry: null }, { ref: 7, name: ' ', areaHa: 'x', description: {}, geometry }];
  host.answers.rpaParcels = { parcels: parcels as never };
  expect(await parcelsOf('106123456')).toEqual([{ ref: '7', geometry }]);
  host.answers.rpaParcels = {};
  await expect(parcelsOf('106123456')).rejects.toThrow('can’t be read');
});
