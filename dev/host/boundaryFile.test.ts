import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { measure, type Point } from '@/lib/store/land/outlines';
import { parcelsInFile } from './boundaryFile';

const ring: Point[] = [
  [-2.99, 52.19],
  [-2.98, 52.19],
  [-2.98, 52.2],
  [-2.99, 52.19],
];
const hole = ring.map(([lng, lat]): Point => [lng / 2 - 1.4915, lat / 2 + 26.0965]);
const field = { type: 'Polygon', coordinates: [ring] };
const withHole = { type: 'Polygon', coordinates: [ring, hole] };
const inTwo = { type: 'MultiPolygon', coordinates: [[ring], [hole]] };

const written = (points: readonly Point[]) => points.map((point) => `${point.join()},0`).join('\n ');
const placemark = (inside: string) => `<?xml version="1.0"?>
  <kml xmlns="http://www.opengis.net/kml/2.2"><!-- <Placemark><name>Old</name></Placemark> -->
  <Document><name>My farm</name><Placemark id="1">${inside}</Placemark></Document></kml>`;
const polygon = `<Polygon>
  <outerBoundaryIs><LinearRing><coordinates> ${written(ring)} </coordinates></LinearRing></outerBoundaryIs>
  <innerBoundaryIs><LinearRing><coordinates>${written(hole)}</coordinates></LinearRing></innerBoundaryIs></Polygon>`;
const collection = (...features: object[]) => JSON.stringify({ type: 'FeatureCollection', features });

test.each([
  [
    'GeoJSON, with heights, an open ring, and a gate that is no field',
    collection(
      {
        type: 'Feature',
        geometry: { type: 'Polygon', coordinates: [ring.slice(0, 3).map((point) => [...point, 120])] },
        properties: { Field_Name: ' Top Field ', 'Parcel Ref': 'SO3255 6090', HECTARES: '2.5', crop: null },
      },
      { type: 'Feature', geometry: { type: 'Point', coordinates: ring[0] }, properties: null },
      { type: 'Feature', geometry: null, properties: {} },
    ),
    [{ geometry: field, name: 'Top Field', ref: 'SO3255 6090', areaHa: 2.5 }],
  ],
  ['an outline alone', `\uFEFF${JSON.stringify(inTwo)}`, [{ geometry: inTwo }]],
  [
    'KML',
    placemark(`<name>Rab &amp; Co&#39;s</name><description><![CDATA[<b>Arable</b><br>land]]></description>${polygon}`),
    [{ geometry: withHole, name: "Rab & Co's", description: 'Arable land' }],
  ],
  [
    'KML with a table',
    placemark(`<ExtendedData><SchemaData><SimpleData name="PARCEL_REF">SO1</SimpleData></SchemaData>
      <Data name="land_use"><value>Grass</value></Data></ExtendedData><MultiGeometry>${polygon}</MultiGeometry>`),
    [{ geometry: withHole, ref: 'SO1', description: 'Grass' }],
  ],
  ['KMZ', readFileSync('dev/host/topField.kmz'), [{ geometry: field, name: 'Top Field' }]],
])('%s is read', (_, file, parcels) => {
  expect(parcelsInFile(Buffer.from(file as string))).toEqual(parcels);
});

test('a zipped shapefile on the national grid is read: a field with a pond, and one on both sides of a lane', () => {
  const [pond, lane] = parcelsInFile(readFileSync('dev/host/twoFields.zip'));
  expect(pond).toMatchObject({ ref: 'SO3255 6090', description: 'Arable land', areaHa: 3.75 });
  expect(measure(pond!.geometry).areaHa).toBeCloseTo(3.75, 1);
  expect(pond!.geometry.coordinates[0]![0]).toEqual([expect.closeTo(-2.98897, 4), expect.closeTo(52.19628, 4)]);
  expect(lane!.geometry).toMatchObject({ type: 'MultiPolygon', coordinates: { length: 2 } });
});

test.each([
  ['a photo', '\xFF\xD8\xFF', 'That isn’t a map file.'],
  ['any other JSON', '{"name":"Top Field"}', 'That isn’t a map file.'],
  ['half an archive', readFileSync('dev/host/twoFields.zip').subarray(0, 600), 'missing or damaged'],
  [
    'metres in place of degrees',
    collection({ type: 'Feature', geometry: { type: 'Polygon', coordinates: [[[332500, 255800]]] } }),
    'Export it again as WGS84',
  ],
])('%s is refused in words', (_, file, words) => {
  expect(() => parcelsInFile(Buffer.from(file as string))).toThrow(words);
});
