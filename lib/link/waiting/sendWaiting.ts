import { isUnknownFarm } from '@/lib/link/failures';
import { noteClosed } from '@/lib/link/farm/closedFarm';
import { oneByOne } from '@/lib/link/oneByOne';
import { flushSupport } from '@/lib/link/support/supportQueue';
import { inTurn } from '@/lib/link/sync/turns';
import { notifyChange } from '@/lib/store/db';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { photosWait } from './photos';
import { flushVoiceQueue } from './voice';

const HOUR = 3_600_000;

/** How the last sync run went: one that failed left here what was saved since the one before. */
const last = { failed: false, began: Date.now() };

/** Does a farm's run and keeps how it went. */
export async function noted<T>(joinCode: string, run: () => Promise<T>): Promise<T> {
  last.began = Date.now();
  try {
    const result = await run();
    last.failed = false;
    return result;
  } catch (error) {
    last.failed = true;
    if (isUnknownFarm(error)) await noteClosed(joinCode).catch(() => {});
    else if (await metaOrNone('arrival')) await setMeta('arrival', 'late').catch(() => {});
    throw error;
  }
}

/**
 * Sends what was saved without signal, for when that returns or the app comes to the front. With nothing waiting a run
 * starts only once the last is an hour old: each sends the whole farm, but without any the other phones' records never
 * come.
 */
export const sendWaiting = oneByOne(async () => {
  flushVoiceQueue().catch(() => {}); // the records don't wait for these: a video for support may take minutes
  flushSupport().catch(() => {});
  await inTurn(async () => {}); // a run under way may be the one that lost its signal
  if (!last.failed && !photosWait() && Math.abs(Date.now() - last.began) < HOUR) return; // the clock may have been put back
  last.began = Date.now(); // a phone without a farm code has no run to say so
  notifyChange();
});
