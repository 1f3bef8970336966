import { cancelNotice, mayNotify, schedule } from '@/lib/device/notify';
import { isFresh, isTime } from '@/lib/land/lookUps/lookUp';
import type { Farm } from '@/lib/link/actions';
import { atMost } from '@/lib/link/atMost';
import { farmCall, getFarmCode } from '@/lib/link/call';
import { NotSent } from '@/lib/link/failures';
import { FARM_TYPES, getFarmTypes } from '@/lib/link/farm/aboutYou';
import { writeFor } from '@/lib/link/writeFor';
import { listGroups, namedApart } from '@/lib/store/herd/stockGroups';
import { nowIso } from '@/lib/store/ids';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { notebookForTovo, type TovoNotebook } from '@/lib/store/talk/notebook';
import { readLook, type FarmLook, type LookItem } from './farmLook';
import type { LandSummary } from './summary';

export type { FarmLook, LookItem } from './farmLook';

declare module '@/lib/link/actions' {
  interface SyncActions {
    /** Has the assistant look at the farm and say what is worth doing today. */
    farmLook: {
      ask: Farm & {
        land: LandSummary;
        notebook?: TovoNotebook;
        herd: { group: string; kind: 'cattle' | 'sheep'; head: number }[];
        farm: { types: string[] };
        force: boolean;
      };
      reply: Partial<Omit<FarmLook, 'items'>> & { items?: (Partial<LookItem> & { title: string })[] };
    };
  }
}

const KEPT_HOURS = 24;

/** A browser fetches the land's summary when it is first wanted, or once Home stands; without signal it waits. */
export const loadLand = () => import('./landForLook');
const MOST_SECONDS = 20;

let failure: string | null = null;

/** Why the last look that was asked for didn't come; null when it did. */
export const lastLookError = () => failure;

/** The last look that the phone has kept. */
export const savedLook = async (): Promise<FarmLook | null> => readLook(await metaOrNone('tovo:look'));

/**
 * The assistant's look at the farm. It is asked for anew after a day, or with `force`; without an answer it is the last one
 * that the phone has kept, or null.
 */
export async function todaysLook(force = false): Promise<FarmLook | null> {
  const kept = await savedLook();
  if (kept && !force && isFresh(kept.madeAt, KEPT_HOURS)) return kept;
  try {
    await lookAnew(force);
  } catch (error) {
    const why = error instanceof Error ? error.message : String(error);
    failure = /network request failed/i.test(why) ? 'No signal just now.' : why;
  }
  return savedLook(); // the phone may be on another farm by now
}

async function lookAnew(force: boolean) {
  const summary = await atMost(MOST_SECONDS, loadLand());
  if (!summary) throw new NotSent();
  const joinCode = await getFarmCode();
  const [land, notebook, groups, types] = await Promise.all([
    summary.landForTovo(),
    notebookForTovo(),
    listGroups().catch(() => []),
    getFarmTypes().catch(() => []),
  ]);
  if (!land) return;
  const reply = await farmCall('farmLook', {
    land,
    notebook,
    herd: namedApart(groups).map(({ label, kind, count }) => ({ group: label, kind, head: count })),
    farm: { types: types.map((type) => FARM_TYPES.find(({ key }) => key === type)?.label ?? type) },
    force,
  });
  const madeAt = isTime(reply.madeAt) ? reply.madeAt : nowIso();
  const look = reply.error ? null : readLook({ ...reply, madeAt });
  if (!look) throw new Error(reply.error || 'Tovo sent nothing back.');
  failure = null;
  let isKept = false;
  await writeFor(joinCode ?? '', async (db) => {
    await setMeta('tovo:look', look, db);
    isKept = true;
  });
  if (isKept) morningNudge().catch(() => {});
}

/** The notice that a look is worth having; rebuilding the reminders leaves it standing. */
export const LOOK_NOTICE = 'tovo-look';

/** Has the phone speak of the farm's look tomorrow at half past six, where it may. */
export async function morningNudge(now = new Date()) {
  if (!(await mayNotify())) return;
  await cancelNotice(LOOK_NOTICE).catch(() => {});
  const notice = {
    id: LOOK_NOTICE,
    title: "Tovo's look at the farm",
    body: 'Open the map and Tovo will say what’s worth doing today.',
    category: 'open',
    data: { screen: '/map' },
  };
  await schedule(notice, new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 6, 30));
}
