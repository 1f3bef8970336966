import { hasRoom } from './files';

const LITTLE = 5_000_000;

/**
 * What to tell the farmer where a full phone may be why something failed; null where there is room. The error itself
 * doesn't say: it may be that a file can't be opened, or that a statement didn't end.
 */
export async function fullPhone() {
  if (await hasRoom(LITTLE).catch(() => true)) return null;
  return "Your phone is full. Delete photos, videos or apps that you don't need, then try again.";
}
