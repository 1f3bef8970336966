import { isDay } from '@/lib/base/days';
import { isNumber } from '@/lib/base/json';
import { deleteFile, fileSize, inDocuments, writeBase64 } from '@/lib/device/files';
import { phoneCall } from '@/lib/link/call';
import { isPoint, type Point } from '@/lib/store/land/outlines';
import { metaOrNone } from '@/lib/store/meta';
import { areNear, type Box } from './fieldRings';
import { isFresh, isTime, lookUp } from './lookUp';

export { takenText } from './greenness';

/** What the farm is seen as from space: a photo, or how green it is. */
export type SpaceKind = 'true' | 'green';

/** A satellite picture: its file, and where its corners lie, from the north-west one round by the east. */
export type SpacePicture = { uri: string; corners: Point[]; taken: string; fetchedAt: string; bbox: Box };

declare module '@/lib/link/actions' {
  interface SyncActions {
    /** The latest clear picture of a box, as base64; `none` where clouds hid it on every pass. */
    satLatest: {
      ask: { bbox: Box; kind: SpaceKind };
      reply: { none?: boolean; png?: string; type?: string; corners?: Point[]; taken?: string };
    };
  }
}

const KEPT_HOURS = 12;
const SAME_BOX = 0.002; // degrees

/**
 * The latest clear picture of a box. One is kept of each kind, for half a day; without an answer it is shown whatever its
 * age and box. Null where there is none.
 */
export async function latestFromSpace(bbox: Box, kind: SpaceKind, force = false): Promise<SpacePicture | null> {
  const kept = await keptPicture(kind);
  const isOfBox = kept !== null && areNear(kept.bbox, bbox, SAME_BOX);
  if (isOfBox && !force && isFresh(kept.fetchedAt, KEPT_HOURS)) return kept;
  try {
    const picture = await lookUp(`space:${kind}`, () => fetchPicture(bbox, kind, kept));
    if (!picture) return isOfBox ? kept : null;
    if (kept) deleteFile(kept.uri).catch(() => {});
    return picture;
  } catch {
    return kept;
  }
}

/** The picture that the phone has, if its file is still there. */
async function keptPicture(kind: SpaceKind): Promise<SpacePicture | null> {
  const kept = readPicture(await metaOrNone(`space:${kind}`));
  return kept && (await fileSize(kept.uri).catch(() => null)) ? kept : null;
}

async function fetchPicture(bbox: Box, kind: SpaceKind, kept: SpacePicture | null): Promise<SpacePicture | null> {
  const { none, png, type, corners, taken } = await phoneCall('satLatest', { bbox, kind });
  if (none || !png) return null;
  const picture = readPicture({ uri: '', corners, taken, fetchedAt: new Date().toISOString(), bbox });
  if (!picture) throw new Error('The picture that came back can’t be placed');
  const uri = inDocuments(nameFor(kind, picture.taken, type === 'jpg' ? 'jpg' : 'png', kept));
  await writeBase64(uri, png);
  return { ...picture, uri };
}

/**
 * Never the name of the picture that it takes the place of, which may be of the same day and another box: that one is
 * good until the new one is kept, and a map doesn't load an address again that it shows already.
 */
function nameFor(kind: SpaceKind, taken: string, extension: string, kept: SpacePicture | null) {
  const name = `space-${kind}-${taken.slice(0, 10)}`;
  const first = `${name}.${extension}`;
  return kept?.uri.endsWith(`/${first}`) ? `${name}-2.${extension}` : first;
}

/** A picture's record, if all of it reads. */
function readPicture(value: { [K in keyof SpacePicture]?: unknown } | null): SpacePicture | null {
  const { uri, corners, taken, fetchedAt, bbox } = value ?? {};
  if (typeof uri !== 'string' || !isTime(taken) || !isDay(taken.slice(0, 10)) || !isTime(fetchedAt)) return null;
  if (!Array.isArray(corners) || corners.length !== 4 || !corners.every(isPoint)) return null;
  if (!Array.isArray(bbox) || bbox.length !== 4 || !bbox.every(isNumber)) return null;
  return { uri, corners, taken, fetchedAt, bbox: bbox as Box };
}
