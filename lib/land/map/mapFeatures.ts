import type { FieldRecord } from '@/lib/store/land/fields';
import { NO_SPREAD_M, type HazardItem } from '@/lib/store/land/hazards';
import { centreOf, parseGeometry, polygonOf, type Outline, type Point } from '@/lib/store/land/outlines';

/** What the farm map draws, as GeoJSON: `ui/land/mapLayers.ts` says how each of it looks. */
type Collection = { type: 'FeatureCollection'; features: object[] };

export const collection = (features: object[]): Collection => ({ type: 'FeatureCollection', features });
const feature = (geometry: object, properties: object) => ({ type: 'Feature', geometry, properties });
const shape = (type: 'Point' | 'LineString', coordinates: readonly unknown[], properties: object) =>
  feature({ type, coordinates }, properties);

type Outlined = { id: string; name: string; outline: Outline };

/** Those that have an outline. */
export const outlinedOf = (rows: readonly Pick<FieldRecord, 'id' | 'name' | 'geometry'>[]): Outlined[] =>
  rows.flatMap(({ id, name, geometry }) => {
    const outline = parseGeometry({ geometry });
    return outline?.coordinates.flat(2).length ? [{ id, name: name ?? '', outline }] : [];
  });

type Texts = Readonly<Record<string, string>>;

export const outlineFeatures = (rows: readonly Outlined[], selected: readonly string[], tints: Texts = {}) =>
  collection(
    rows.map(({ id, outline }) => ({
      ...feature(outline, { id, on: Number(selected.includes(id)), tint: tints[id] ?? '' }),
      id,
    })),
  );

export const labelFeatures = (rows: readonly Outlined[], selected: readonly string[], badges: Texts) =>
  collection(
    rows.map(({ id, name, outline }) =>
      shape('Point', centreOf(outline), { name, badge: badges[id] ?? '', on: Number(selected.includes(id)) }),
    ),
  );

/** The earth's circumference at the equator, and how wide a tile of the whole of it is drawn at zoom 0. */
const AROUND_M = 40_075_016.686;
const TILE = 512;
const metresPerDegree = AROUND_M / 360;
const narrowing = (latitude: number) => Math.cos((latitude * Math.PI) / 180);

/** How many points on the screen a metre on the ground takes at zoom 0; each zoom step doubles it. */
export const pointsPerMetre = (latitude: number) => TILE / (AROUND_M * narrowing(latitude));

const CORNERS = 72;

/** A circle on the ground, since one drawn on the screen goes when its middle leaves the screen. */
function circle([lng, lat]: Point, radiusM: number) {
  const up = radiusM / metresPerDegree;
  return polygonOf(
    Array.from({ length: CORNERS }, (_, i): Point => {
      const turn = (i / CORNERS) * 2 * Math.PI;
      return [lng + (up * Math.sin(turn)) / narrowing(lat), lat + up * Math.cos(turn)];
    }),
  );
}

/** Those that have a place, each with the zone around it where nothing may be spread. */
export const hazardFeatures = (hazards: readonly HazardItem[]) =>
  collection(
    hazards.flatMap(({ kind = 'other', label, line, at }, i) => {
      const zone = NO_SPREAD_M[kind] ?? 0;
      const told = { kind, label, zone, i };
      if (line && line.length > 1) {
        const band = 2 * zone * pointsPerMetre(line[0]![1]);
        return [shape('LineString', line, { ...told, line: 1, band })];
      }
      if (!at) return [];
      const point = shape('Point', at, { ...told, line: 0 });
      return zone ? [feature(circle(at, zone), { ...told, line: 0 }), point] : [point];
    }),
  );

export const lineFeatures = (lines: readonly { key: string; on: boolean; coords: Point[] }[]) =>
  collection(lines.map(({ key, on, coords }) => shape('LineString', coords, { key, on: Number(on) })));

export const candidateFeatures = (
  candidates: readonly { key: string; picked: boolean; label?: string; geometry: Outline }[],
) =>
  collection(
    candidates.map(({ key, picked, label = '', geometry }) => feature(geometry, { key, on: Number(picked), label })),
  );

export const pinFeatures = (pins: readonly { at: Point; label?: string }[]) =>
  collection(pins.map(({ at, label = '' }) => shape('Point', at, { label })));
