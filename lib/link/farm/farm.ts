import { fmtCount } from '@/lib/base/format';
import { shape, textIn, type Reader } from '@/lib/base/shape';
import { watched } from '@/lib/base/watched';
import { deleteFile, fileSize, inDocuments } from '@/lib/device/files';
import type { Farm } from '@/lib/link/actions';
import { call, getFarmCode } from '@/lib/link/call';
import { isUnknownFarm, NotSent } from '@/lib/link/failures';
import { pushSettings } from '@/lib/link/sync/settingsSync';
import { changes, exchange, pushFarm, remindAnew, syncFarm } from '@/lib/link/sync/sync';
import { inTurn } from '@/lib/link/sync/turns';
import { uploadPhotos } from '@/lib/link/waiting/photos';
import { flushVoiceQueue } from '@/lib/link/waiting/voice';
import { writeFor } from '@/lib/link/writeFor';
import { write, type Db } from '@/lib/store/db';
import { meta, setMeta } from '@/lib/store/meta';
import { SYNCED } from '@/lib/store/schema';
import { OWN_SETTINGS } from '@/lib/store/settings';
import { TOVO_PHOTOS } from '@/lib/store/talk/tovoChat';
import { pendingVoiceNotes } from '@/lib/store/talk/voiceQueue';
import { leaveClosed } from './closedFarm';
import { askWhoToldYou, type Referrer } from './referrals';

declare module '@/lib/link/actions' {
  interface SyncActions {
    create: { ask: { name: string; refCode?: string }; reply: { joinCode?: string; suggestedReferrer?: Referrer } };
    join: { ask: Farm; reply: object };
    closeFarm: { ask: Farm; reply: object };
    workerCode: { ask: Farm; reply: { workerCode?: string } };
  }
}

/**
 * Gives the farm a copy on the service host, and with it the code that other phones join by. `isFilled` where the
 * service host puts records of its own into it.
 */
export async function createFarmBackup(name: string, isFilled = false): Promise<string> {
  const { joinCode, suggestedReferrer } = await inTurn(async (signal) => {
    const there = await getFarmCode();
    if (there && !(await wasClosed(signal))) return { joinCode: there };
    const refCode = (await meta('pendingRef')) || undefined;
    const reply = await call({ action: 'create', name, ...(refCode && { refCode }) });
    const joinCode = codeIn(reply.joinCode);
    if (!joinCode) throw new Error('The service host gave no farm code');
    await write(async (db) => {
      if (there) await leaveClosed(db);
      await setMeta('farmCode', joinCode, db);
      if (isFilled) await setMeta('arrival', 'coming', db);
      if (refCode) await setMeta('pendingRef', '', db);
    });
    await syncFarm(signal);
    return { joinCode, suggestedReferrer: referrerIn(reply.suggestedReferrer) };
  });
  if (suggestedReferrer?.code) askWhoToldYou(suggestedReferrer).catch(() => {});
  return joinCode;
}

/** A code as it is typed on another phone: one word. */
const codeIn: Reader<string> = (value) => {
  const code = textIn(value);
  return code && /^[\w-]+$/.test(code) ? code : undefined;
};

const referrerIn: Reader<Referrer> = shape({}, { code: textIn, name: textIn });

/** Whether the phone's farm was closed. Asked for a backup again, a farm that is there has its records sent. */
const wasClosed = (signal: AbortSignal) =>
  syncFarm(signal).then(
    () => false,
    (error) => {
      if (!isUnknownFarm(error)) throw error;
      return true;
    },
  );

/** How often the phone came onto another farm: what a screen read before is no word on this one. */
export const farmsJoined = watched(0);

/**
 * Puts the phone on the farm with this code. From a farm of its own it first sends all that it holds there, and takes
 * nothing of it along; records kept without a farm code go into the joined farm. Photos that are too large to send keep it
 * there (`PhotosTooLarge`) until the farmer goes without them.
 */
export const joinFarm = (typed: string, withoutPhotos = false) =>
  inTurn(async (signal) => {
    const code = typed.trim().toUpperCase();
    const old = await getFarmCode();
    const isSwitch = old !== null && old !== code;
    // Should this go no further, the next run makes sure that the service host has the phone on its old farm.
    if (isSwitch) await setMeta('joining', code);
    await call({ action: 'join', joinCode: code });
    if (isSwitch) await leaveFor(code, old, withoutPhotos, signal);
    else
      await write(async (db) => {
        await setMeta('farmCode', code, db);
        if (old) return;
        await db.run('DELETE FROM pending_deletes'); // none of it was this farm's, which may have the like
        await beNew(db);
      });
    if (old !== code) farmsJoined.set(farmsJoined.get() + 1);
    await syncFarm(signal).finally(remindAnew); // of this farm's bills and calves, not the old one's
  });

/** The farm's settings win over this phone's, and its records are on their way. */
async function beNew(db: Db) {
  await setMeta('newcomer', true, db);
  await setMeta('arrival', 'coming', db);
}

/** Moves the phone to the other farm once the old one has all its records, and nothing was saved since. */
async function leaveFor(code: string, old: string, withoutPhotos: boolean, signal: AbortSignal) {
  let closed = false;
  for (let round = 0; round < 10; round++) {
    let before = 0;
    try {
      // What this phone and others wrote down apart is settled here: the service host would drop this phone's part of it.
      if (!round) await exchange(old, signal);
      before = await changes();
      if (!closed) await sendAll(old, withoutPhotos, signal);
    } catch (error) {
      if (!isUnknownFarm(error)) throw error;
      closed = true;
    }
    const pictures = [await meta('space:true'), await meta('space:green')];
    const left = await write(async (db) => {
      if (!closed && (await changes(db)) !== before) return false;
      await clearFarmRecords(db);
      await setMeta('farmCode', code, db);
      await beNew(db);
      return true;
    });
    if (!left) continue;
    // They would show other people's land, and what the assistant was asked about there.
    for (const picture of pictures) if (picture) await deleteFile(String(picture.uri)).catch(() => {});
    await deleteFile(inDocuments(TOVO_PHOTOS)).catch(() => {});
    return;
  }
  throw new HasToStay('New records kept coming in. Try again in a minute.');
}

async function sendAll(joinCode: string, withoutPhotos: boolean, signal: AbortSignal) {
  if (await meta('invoiceUnderWay'))
    throw new HasToStay('An invoice may still be on its way. Open Invoice under Money, send it again or drop it.');
  const { weighed } = (await meta('weighing')) ?? {};
  if (Array.isArray(weighed) && weighed.length)
    throw new HasToStay("Your weigh session isn't saved yet. Open Weight under Record, then save it or press Stop.");
  await flushVoiceQueue();
  const { waiting, tooLarge } = await uploadPhotos(joinCode, signal);
  let left = waiting;
  for (const { uri } of await pendingVoiceNotes()) if ((await fileSize(uri).catch(() => null)) !== null) left++;
  await pushFarm(joinCode, signal); // says so if the farm is closed: then nothing can go, and nothing need stay for it
  await pushSettings(joinCode, call);
  if (left) throw new HasToStay("Some photos or voice notes haven't gone up yet. Try again where the signal is good.");
  if (tooLarge && !withoutPhotos) throw new PhotosTooLarge(tooLarge);
}

/** The phone stayed on its farm for something that signal alone won't mend; its words are for the farmer. */
export class HasToStay extends Error {}

/** All else has gone up: whether these photos are worth staying for is the farmer's to say. */
export class PhotosTooLarge extends HasToStay {
  constructor(count: number) {
    const are = count === 1 ? 'is' : 'are';
    super(
      `${fmtCount(count, 'photo')} of your bills and receipts ${are} too large to back up, and only on this phone.`,
    );
  }
}

/** Empties the phone of its farm: no bank detail, number or record of it may turn up on the next one. */
async function clearFarmRecords(db: Db) {
  for (const table of [...SYNCED, 'job_replies', 'pending_deletes', 'ledger_sent', 'voice_queue'])
    await db.run(`DELETE FROM ${table}`);
  await db.run('DELETE FROM support_messages WHERE sent = 1');
  await db.run('DELETE FROM meta WHERE key NOT IN (SELECT value FROM json_each(?))', JSON.stringify(OWN_SETTINGS));
}

/** Removes the farm's copy from the service host; `cloud` tells whether there was one. */
export async function closeAccount(): Promise<{ cloud: boolean }> {
  const joinCode = await getFarmCode();
  if (!joinCode) return { cloud: false };
  try {
    await call({ action: 'closeFarm', joinCode });
  } catch (error) {
    if (!isUnknownFarm(error)) throw error;
  }
  return { cloud: true };
}

/** The code by which staff put their phones on this farm. */
export async function getWorkerCode(): Promise<string> {
  const stored = codeIn(await meta('workerCode'));
  if (stored) return stored;
  const joinCode = await getFarmCode();
  if (!joinCode) throw new NotSent(new Error('Back up the farm first'));
  const workerCode = codeIn((await call({ action: 'workerCode', joinCode })).workerCode);
  if (!workerCode) throw new Error('The service host gave no staff code');
  await writeFor(joinCode, (db) => setMeta('workerCode', workerCode, db));
  return workerCode;
}
