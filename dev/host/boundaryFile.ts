/*
 * Turns an uploaded map file into parcels, choosing the reader by the bytes and not by the
 * upload's name. A zip is unpacked and its shapefiles and KML or GeoJSON texts are read together;
 * other bytes are read as one text. Each reader gives shapes, which are polygons with the
 * properties told about them, and `parcelOf` then makes one parcel of a shape or drops it.
 */
import { isObject, readJson } from '@/lib/base/json';
import type { Parcel } from '@/lib/land/lookUps/parcels';
import { Refused } from '@/lib/link/failures';
import { isOutline, polygonOf, type Outline, type Point } from '@/lib/store/land/outlines';
import { readKml } from './kml';
import { readShapefiles } from './shapefile';
import { unreadable, type Shape } from './shapes';
import { unzip } from './zip';

/** Reads the parcels out of a file that a mapping program wrote, whatever its name. */
export function parcelsInFile(bytes: Buffer): Parcel[] {
  try {
    return shapesIn(bytes).flatMap(parcelOf);
  } catch (error) {
    // A refusal raised further down already has words for the farmer, so it passes unchanged.
    // Other errors, such as a parser failing on a cut-off file, become one general refusal.
    if (error instanceof Refused) throw error;
    throw unreadable('Part of that file is missing or damaged. Export it again, and pick the new one.');
  }
}

function shapesIn(bytes: Buffer): Shape[] {
  // Zip files begin with the letters PK. KMZ is a zip too, so it takes this branch with the zipped
  // shapefiles.
  if (bytes.toString('latin1', 0, 2) === 'PK') {
    const files = unzip(bytes);
    const texts = [...files].filter(([name]) => /\.(kml|geojson|json)$/i.test(name));
    return [...readShapefiles(files), ...texts.flatMap(([, text]) => readText(text) ?? [])];
  }
  const shapes = readText(bytes);
  // An empty list is truthy, so a map file without features gives no parcels and isn't refused.
  // Text of no known kind gives undefined and is.
  if (shapes) return shapes;
  throw unreadable('That isn’t a map file. Export your fields as a shapefile (zip), KML, KMZ or GeoJSON.');
}

function readText(bytes: Buffer): Shape[] | undefined {
  const text = new TextDecoder().decode(bytes);
  return /<([\w-]+:)?kml\b/.test(text) ? readKml(text) : readGeoJson(readJson(text));
}

type GeoJson = {
  type?: string;
  features?: unknown[];
  geometry?: unknown;
  geometries?: unknown[];
  properties?: Record<string, unknown> | null;
};

function readGeoJson(value: unknown): Shape[] | undefined {
  const { type, features, geometry, properties } = (isObject(value) ? value : {}) as GeoJson;
  // Features without shapes add nothing to the list, and a collection inside a collection is
  // flattened.
  if (type === 'FeatureCollection') return features?.flatMap((feature) => readGeoJson(feature) ?? []);
  if (type === 'Feature') return [{ polygons: polygonsOf(geometry), told: properties ?? {} }];
  return type ? [{ polygons: polygonsOf(value), told: {} }] : undefined;
}

function polygonsOf(geometry: unknown): Point[][][] {
  // A lone polygon is wrapped in a list, so that both kinds come out equally deep.
  if (isOutline(geometry)) return geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  const { type, geometries = [] } = (isObject(geometry) ? geometry : {}) as GeoJson;
  if (type === 'Polygon' || type === 'MultiPolygon')
    throw unreadable('The outlines in that file aren’t in latitude and longitude. Export it again as WGS84.');
  // A point or a line has no `geometries` and gives an empty list.
  return geometries.flatMap(polygonsOf);
}

/** What programs call the same thing, in small letters and without the rest. */
const CALLED = {
  ref: ['parcelref', 'landparcelid', 'lpid', 'reference', 'ref', 'parcelid'],
  name: ['fieldname', 'name', 'title', 'label'],
  areaHa: ['areaha', 'hectares', 'ha'],
  description: ['description', 'landcover', 'landuse', 'crop'],
};

function parcelOf({ polygons, told }: Shape): Parcel[] {
  const whole = polygons.filter(([outside = []]) => outside.length > 2).map((rings) => rings.map(closed));
  // 'Parcel_Ref' becomes 'parcelref'. Digits go as well, and of two keys that end up alike the
  // later one wins.
  const known = new Map(Object.entries(told).map(([key, value]) => [key.toLowerCase().replace(/[^a-z]/g, ''), value]));
  const say = (names: readonly string[]) => {
    // The order of the names is their rank: a blank 'fieldname' is passed over for 'name'.
    const value = names.map((name) => String(known.get(name) ?? '').trim()).find(Boolean);
    return value || undefined;
  };
  const sheet = say(['sheetid']);
  const ref = say(CALLED.ref);
  const geometry: Outline =
    whole.length > 1 ? { type: 'MultiPolygon', coordinates: whole } : { type: 'Polygon', coordinates: whole[0] ?? [] };
  if (!whole.length || !isOutline(geometry)) return []; // a gate, or a track
  return [
    {
      ref: sheet && ref ? `${sheet} ${ref}` : ref,
      name: say(CALLED.name),
      geometry,
      areaHa: Number(say(CALLED.areaHa)) || undefined,
      description: say(CALLED.description),
    },
  ];
}

/** A ring that ends where it began, without heights. */
const closed = (ring: readonly Point[]) => polygonOf(ring.map(([lng, lat]): Point => [lng, lat])).coordinates[0]!;
