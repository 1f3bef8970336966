import { isObject } from '@/lib/base/json';
import { readBase64 } from '@/lib/device/files';
import type { PickedFile } from '@/lib/device/pickFile';
import { phoneCall } from '@/lib/link/call';
import { isIn, isOutline, measure, polygonsOf, type Outline, type Point } from '@/lib/store/land/outlines';

/** A piece of land as a land register or a boundary file has it. */
export type Parcel = {
  ref?: string;
  name?: string;
  geometry: Outline;
  areaHa?: number;
  /** What grows or stands on it, in words. */
  description?: string;
};

declare module '@/lib/link/actions' {
  interface SyncActions {
    /** The outline of the field around a point; `none` where no one is known. */
    fieldAt: { ask: { lat: number; lng: number }; reply: { none?: boolean; geometry?: Outline } };
    /** All parcels under a farm's Single Business Identifier. */
    rpaParcels: { ask: { sbi: string }; reply: { parcels?: Parcel[] } };
    /** The parcels in a boundary file, which comes whole as base64. */
    parcelsFromFile: { ask: { name: string; file: string }; reply: { parcels?: Parcel[] } };
  }
}

/** The outline of the field around a point, and where that is in several parts, of the part there; null where none is known. */
export async function outlineAt(point: Point): Promise<Outline | null> {
  const [lng, lat] = point;
  const { none, geometry } = await phoneCall('fieldAt', { lat, lng });
  if (none || !geometry) return null;
  if (!isArea(geometry)) throw new Error('The outline that came back can’t be read.');
  const part = polygonsOf(geometry).find(([outside = []]) => isIn(outside, point));
  return part ? { type: 'Polygon', coordinates: part } : geometry;
}

/** The parcels that the land register has under a Single Business Identifier. */
export const parcelsOf = async (sbi: string) => readParcels(await phoneCall('rpaParcels', { sbi }));

/** The parcels in a boundary file that the farmer picked. */
export const parcelsIn = async ({ name, address }: PickedFile) =>
  readParcels(await phoneCall('parcelsFromFile', { name, file: await readBase64(address) }));

/** Those with an outline that reads; one without would be a field that no map shows. */
function readParcels({ parcels }: { parcels?: unknown }): Parcel[] {
  if (!Array.isArray(parcels)) throw new Error('What came back can’t be read. Try again in a while.');
  return parcels.filter((parcel) => isObject(parcel)).flatMap(readParcel);
}

function readParcel({ ref, name, geometry, areaHa, description }: Partial<Record<keyof Parcel, unknown>>): Parcel[] {
  if (!isArea(geometry)) return [];
  const hectares = Number(areaHa);
  return [
    {
      ref: text(ref),
      name: text(name),
      geometry,
      areaHa: hectares > 0 && hectares < Infinity ? hectares : undefined,
      description: text(description),
    },
  ];
}

/** Whether it is an outline that goes round something: a ring of two points reads, and has no inside. */
const isArea = (value: unknown): value is Outline => isOutline(value) && measure(value).areaHa > 0;

const text = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() || undefined : undefined;
