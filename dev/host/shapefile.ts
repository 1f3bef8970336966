import { isIn, type Point } from '@/lib/store/land/outlines';
import { fromGrid, type Metres } from './nationalGrid';
import { unreadable, type Shape } from './shapes';

/** Polygons, plain ones and those with heights or measures, which come after all that is read here. */
const POLYGONS = [5, 15, 25];

/** The polygons of all shapefiles among the files: each is a .shp, with a table beside it and the grid that it is on. */
export const readShapefiles = (files: ReadonlyMap<string, Buffer>): Shape[] =>
  [...files].flatMap(([name, shapes]) => {
    if (!/\.shp$/i.test(name)) return [];
    const beside = (kind: string) =>
      [...files].find(([other]) => other.toLowerCase() === name.toLowerCase().replace(/shp$/, kind))?.[1];
    const rows = readTable(beside('dbf'));
    const toPoint = readGrid(beside('prj')?.toString());
    return readPolygons(shapes).map((rings, i) => ({
      polygons: sorted(rings).map((polygon) => polygon.map((ring) => ring.map(toPoint))),
      told: rows[i] ?? {},
    }));
  });

/** How its numbers become degrees. */
function readGrid(projection = ''): (at: Metres) => Point {
  if (/British_National_Grid|OSGB_?(19)?36/i.test(projection)) return fromGrid;
  if (/^\s*GEOGCS/i.test(projection)) return (at) => at;
  throw unreadable('That shapefile is on another map grid. Export it in British National Grid or WGS84, or as KML.');
}

/** The rings of each record; none for one that is no polygon. */
function readPolygons(bytes: Buffer) {
  const records: Metres[][][] = [];
  for (let at = 100; at < bytes.length; at += 8 + 2 * bytes.readUInt32BE(at + 4)) {
    const start = at + 8;
    const isPolygon = POLYGONS.includes(bytes.readInt32LE(start));
    const parts = isPolygon ? bytes.readInt32LE(start + 36) : 0;
    const from = start + 44 + 4 * parts;
    const firstOf = (part: number) => bytes.readInt32LE(start + (part < parts ? 44 + 4 * part : 40));
    const point = (i: number): Metres => [bytes.readDoubleLE(from + 16 * i), bytes.readDoubleLE(from + 16 * i + 8)];
    records.push(
      Array.from({ length: parts }, (_, part) =>
        Array.from({ length: firstOf(part + 1) - firstOf(part) }, (_, i) => point(firstOf(part) + i)),
      ),
    );
  }
  return records;
}

/** Rings as polygons: an outside runs clockwise, a hole the other way round. */
function sorted(rings: readonly Metres[][]) {
  const runsClockwise = (ring: readonly Metres[]) =>
    ring.reduce((sum, [x, y], i) => sum + (x - ring.at(i - 1)![0]) * (y + ring.at(i - 1)![1]), 0) > 0;
  const polygons = rings.filter(runsClockwise).map((ring) => [ring]);
  for (const hole of rings.filter((ring) => !runsClockwise(ring)))
    polygons.find(([outside]) => isIn(outside!, hole[0]!))?.push(hole);
  return polygons;
}

/** The rows of a dBase table. */
function readTable(bytes?: Buffer): Record<string, string>[] {
  if (!bytes) return [];
  const columns: { name: string; from: number; to: number }[] = [];
  for (let at = 32, from = 1; bytes[at] !== 0x0d; at += 32) {
    const to = from + bytes.readUInt8(at + 16);
    columns.push({ name: bytes.toString('latin1', at, at + 11).replace(/\0.*/, ''), from, to });
    from = to;
  }
  const [start, length] = [bytes.readUInt16LE(8), bytes.readUInt16LE(10)];
  const count = Math.min(bytes.readUInt32LE(4), (bytes.length - start) / length);
  return Array.from({ length: count }, (_, i) => {
    const row = bytes.subarray(start + i * length, start + (i + 1) * length);
    return Object.fromEntries(columns.map(({ name, from, to }) => [name, row.toString('utf8', from, to).trim()]));
  });
}
