import { pack } from '@/lib/base/regions';
import { notifyNow } from '@/lib/device/notify';
import type { Farm } from '@/lib/link/actions';
import { atMost } from '@/lib/link/atMost';
import { call, getFarmCode } from '@/lib/link/call';
import { flushAboutYou } from '@/lib/link/farm/aboutYou';
import { isFarmClosed } from '@/lib/link/farm/closedFarm';
import { oneByOne } from '@/lib/link/oneByOne';
import { readBySlices } from '@/lib/link/slices';
import { pullSupport } from '@/lib/link/support/support';
import { uploadPhotos } from '@/lib/link/waiting/photos';
import { noted } from '@/lib/link/waiting/sendWaiting';
import { arrival } from '@/lib/store/arrival';
import { select, write, type Db } from '@/lib/store/db';
import { breedingForPush } from '@/lib/store/herd/breeding';
import { getFilingManagedByUs, setFilingManagedByUs } from '@/lib/store/herd/reports';
import { nowIso } from '@/lib/store/ids';
import { loadAreaUnit } from '@/lib/store/land/areaUnit';
import { cropInputsForPush } from '@/lib/store/land/cropInputs';
import { fieldTablesForPush } from '@/lib/store/land/fieldEvents';
import { applyJobReplies } from '@/lib/store/land/jobReplies';
import { listWhoWentIn } from '@/lib/store/land/stayLists';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { dropEmailedTwins } from '@/lib/store/money/billMatching';
import { businessForSync, applyBusinessFromServer } from '@/lib/store/money/business';
import { joinInvoiceSeq } from '@/lib/store/money/invoices';
import { applyLedgerFromServer } from '@/lib/store/money/ledgerSent';
import { milkForPush } from '@/lib/store/money/milk';
import { SYNCED, type Synced } from '@/lib/store/schema';
import { notesForPush } from '@/lib/store/talk/notebook';
import type { PullPayload } from './farmRecords';
import { asText, type AnyRow, type Copy } from './merge';
import { adoptSettings, syncSettings } from './settingsSync';
import { takeIn } from './takeIn';
import { inTurn, stillWanted } from './turns';

declare module '@/lib/link/actions' {
  interface SyncActions {
    agentStatus: { ask: Farm; reply: { appointed?: boolean } };
  }
}

export type SyncResult = { pushed: number; pulled: true };

let waiting: Promise<SyncResult | null> | undefined;
let rebuildReminders: () => Promise<unknown> = async () => {};

/**
 * Makes the phone and the service host hold the same records; null while the phone has no farm code. One run at a time:
 * whoever asks during a run shares the one that follows it, so thirty saves in a row make two runs.
 */
export function syncNow(): Promise<SyncResult | null> {
  if (waiting) return waiting;
  const run = inTurn((signal) => {
    waiting = undefined;
    return syncFarm(signal);
  });
  waiting = run;
  run.catch(() => waiting === run && (waiting = undefined));
  return run;
}

/** From now on every announced change starts a run, and then the reminders are built anew with the given function. */
export function armAutoSync(rebuild: () => Promise<unknown>) {
  rebuildReminders = rebuild;
  let asked: Promise<unknown> | undefined;
  globalThis.__tavrelOnChange = () => {
    const run = syncNow();
    if (run === asked) return; // many saves share a run, and what follows it
    asked = run;
    const after = () => rebuild().catch(() => {});
    run.then(after, after);
  };
}

/** Has the reminders built anew from the records as they are now. Nothing waits for it. */
export const remindAnew = () => void rebuildReminders().catch(() => {});

/** When the last run ended. */
export const getLastSync = () => meta('lastSync');

/** One run, for those who hold the turn already. */
export async function syncFarm(signal: AbortSignal): Promise<SyncResult | null> {
  flushAboutYou().catch(() => {});
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  return noted(joinCode, () => run(joinCode, signal));
}

async function run(joinCode: string, signal: AbortSignal): Promise<SyncResult> {
  const ask: typeof call = (body, limits) => call(body, { signal, ...limits });
  await finishJoining(joinCode, ask);
  await settleIn(joinCode, ask);
  await uploadPhotos(joinCode, signal);
  const { upserted, askedAt, data } = await exchange(joinCode, signal);
  stillWanted(signal);
  await joinInvoiceSeq();
  await takeTheRest(joinCode, data, askedAt, ask);
  await write(async (db) => {
    await listWhoWentIn(db);
    await setMeta('lastSync', new Date().toISOString(), db);
    await removeMeta('arrival', db);
  });

  await askWhetherAgent(joinCode, ask).catch(() => {});
  stillWanted(signal);
  await dropEmailedTwins().catch(() => {});
  fetchReplies().catch(() => {}); // nothing waits for it: a video that goes up first may take minutes
  return { pushed: upserted ?? 0, pulled: true };
}

/** Sends every record, and takes in what others changed. */
export async function exchange(joinCode: string, signal: AbortSignal) {
  const unmet = await pullUnmet(joinCode, signal);
  const { copy, upserted } = await pushFarm(joinCode, signal, unmet);
  const askedAt = nowIso();
  const { data, number } = await pullFarm(joinCode, signal);
  await takeIn(data, copy, number, signal);
  return { upserted, askedAt, data };
}

/** The farm as the service host holds it; all of it where that would else leave out what this phone had once. */
async function pullFarm(joinCode: string, signal: AbortSignal, all?: true) {
  const body = { action: 'pull', joinCode, ...(all && { all }) } as const;
  const { data, number } = await call(body, { signal, seconds: 120 }); // a big farm is read over there first
  if (!data) throw new Error('The service host sent no records');
  return { data, number };
}

type Pulled = Awaited<ReturnType<typeof pullFarm>>;

/** Sends every record, and gives what was sent. Those of a farm that this phone hasn't met are looked at first. */
export async function pushFarm(joinCode: string, signal: AbortSignal, unmet?: Pulled) {
  await sendDeletes(joinCode, signal);
  const copy = await (unmet ? meetFarm(unmet, signal) : readFarm(signal)); // last, so that the pull finds little changed since
  // What was deleted meanwhile goes first: else others have what was saved with that, and the row that it took away.
  await sendDeletes(joinCode, signal);
  const business = await businessForSync().catch(() => undefined);
  const taken = (await meta('pullTaken')) || undefined;
  const { upserted } = await call({ action: 'push', joinCode, data: copy, business, taken }, { signal });
  return { copy, upserted };
}

/**
 * A switch of farm that was cut off: the service host may have this phone on the other farm already. A farm that was
 * closed ends the run here, before anything big is sent to it.
 */
async function finishJoining(joinCode: string, ask: typeof call) {
  if (!(await meta('joining')) && !(await isFarmClosed())) return;
  await ask({ action: 'join', joinCode });
  await write(async (db) => {
    await removeMeta('joining', db);
    await removeMeta('closedFarm', db);
  });
}

/** This phone's first run on a farm that it joined: the farm's settings and business details win over its own. */
async function settleIn(joinCode: string, ask: typeof call) {
  if (!(await meta('newcomer'))) return;
  await adoptSettings(joinCode, ask);
  await write(async (db) => {
    await removeMeta('newcomer', db);
    await removeMeta('businessUpdatedAt', db);
    await removeMeta('businessChangedAt', db);
  });
}

/**
 * The farm, where its first records have yet to come to this phone, and that has some of its own: what both have of one
 * animal or field would be there twice once those had gone up.
 */
async function pullUnmet(joinCode: string, signal: AbortSignal) {
  if (!(await meta('arrival'))) return undefined;
  const [own] = await select(undefined, 'SELECT 1 FROM animals UNION ALL SELECT 1 FROM fields LIMIT 1');
  if (own) return pullFarm(joinCode, signal, true);
  // From now on there may be rows that came from the farm, should the first pull be cut off.
  if ((await meta('pullTaken')) === null) await setMeta('pullTaken', 0);
  return undefined;
}

/** Settles what this phone and the farm both have, and reads what there is to send: again, if anything was saved meanwhile. */
async function meetFarm({ data, number }: Pulled, signal: AbortSignal) {
  for (let round = 0; ; round++) {
    const before = await changes();
    await takeIn(data, null, number, signal);
    const copy = await readFarm(signal);
    if (round === 9 || (await changes()) === before) return copy;
  }
}

/** How many rows this run of the app has written. */
export const changes = async (db?: Db) => (await select<{ n: number }>(db, 'SELECT total_changes() AS n'))[0]!.n;

async function sendDeletes(joinCode: string, signal: AbortSignal) {
  const gone = await select<{ tbl: string; id: string }>(undefined, 'SELECT tbl, id FROM pending_deletes');
  if (!gone.length) return;
  await call({ action: 'forget', joinCode, items: gone.map(({ tbl, id }) => ({ table: tbl, id })) }, { signal });
  await write((db) =>
    db.run(
      `DELETE FROM pending_deletes WHERE (tbl, id) IN
         (SELECT json_extract(value, '$.tbl'), json_extract(value, '$.id') FROM json_each(?))`,
      JSON.stringify(gone),
    ),
  );
}

/** Tables whose kinds of record give their own rows for the push. */
const OWN_WAY = [fieldTablesForPush, breedingForPush, milkForPush, cropInputsForPush, notesForPush];

/** Every row that the farm's phones share, as it stands now: what goes up, and what the pull is compared with. */
async function readFarm(signal: AbortSignal) {
  const copy: Copy = new Map();
  for (const table of SYNCED) copy.set(table, new Map());
  const add = (table: Synced, row: AnyRow) => copy.get(table)!.set(String(row.id), asText(table, row));
  const own: { [T in Synced]?: AnyRow[] } = {};
  for (const read of OWN_WAY) Object.assign(own, await read());
  for (const table of SYNCED)
    if (own[table]) for (const row of own[table]) add(table, row);
    else
      await readBySlices<AnyRow>(table, '*', (rows) => {
        stillWanted(signal);
        for (const row of rows) add(table, row);
      });
  return copy;
}

/** What a pull brings besides the farm's rows. None of it may keep the run from ending. */
async function takeTheRest(joinCode: string, data: PullPayload, askedAt: string, ask: typeof call) {
  const replies = await applyJobReplies(data.jobReplies).catch(() => []);
  // With the farm's first records comes all that was ever answered, which is no news.
  const last = (await arrival()) ? undefined : replies.at(-1);
  if (last)
    await notifyNow({
      title: REPLY_TITLES[last.status] ?? 'Contractor can’t do the job',
      body: last.note || 'Open the job to see.',
      data: { screen: `/field-job?id=${last.jobId}` },
    }).catch(() => {});
  await applyBusinessFromServer(data.business).catch(() => {});
  if (await syncSettings(joinCode, ask).catch(() => false)) remindAnew();
  await loadAreaUnit().catch(() => {});
  await applyLedgerFromServer(data.ledger, askedAt).catch(() => {});
  if (Array.isArray(data.ctsBirths)) await setMeta('ctsBirths', data.ctsBirths).catch(() => {});
}

const REPLY_TITLES: Record<string, string> = { done: 'Contractor: job done', on_way: 'Contractor on the way' };

async function askWhetherAgent(joinCode: string, ask: typeof call) {
  if (!pack().features.appointAgent) return;
  const { appointed } = await ask({ action: 'agentStatus', joinCode });
  if (appointed !== true || (await getFilingManagedByUs())) return;
  await setFilingManagedByUs(true);
  await notifyNow({
    title: 'Tavrel is now your BCMS agent',
    body: "BCMS have linked your holding to us. From now on, tap File it and it's filed for you.",
  });
}

const fetchReplies = oneByOne(async () => {
  const count = await pullSupport(false);
  if (!count) return;
  await notifyNow({
    title: count === 1 ? 'Tavrel replied' : `Tavrel replied — ${count} messages`,
    body: 'Open Ask us to read it.',
    data: { screen: '/support' },
  });
});

/** How many seconds a farmer waits on a weak signal for what the other phones have recorded. */
export const WAIT_FOR_OTHERS = 4;

/** For a form that brings in what another phone may just have written down: it asks first, but waits for no weak signal. */
export const hearOfOthers = (seconds = WAIT_FOR_OTHERS) => atMost(seconds, syncNow()).catch(() => null);
