import { addDays, todayIso } from '@/lib/base/days';
import { focusIds, isFocusKey } from '@/lib/herd/register/focusLists';
import { select, write, type Db } from '@/lib/store/db';
import { dueMachineJobs } from '@/lib/store/health/machines';
import { redosesFrom } from '@/lib/store/health/redoses';
import { GROUPS, type CattleGroup } from '@/lib/store/herd/groups';
import { herdCheckStatus, reportsDue } from '@/lib/store/herd/reports';
import { meta, setMeta } from '@/lib/store/meta';
import { dueBills } from '@/lib/store/money/bills';
import { AHEAD, redoseKey } from './cattleReminders';
import type { About, ReminderItem } from './reminderTimes';
import { DUE_DAYS } from './yardReminders';

/** A reminder that the farmer put off until `at`. */
export type SnoozedReminder = {
  title: string;
  body: string;
  data: Record<string, unknown>;
  categoryId?: string;
  at: string;
};

/** The reminders put off whose time is still to come. */
export const listSnoozes = async (open?: Db) =>
  ((await meta('snoozed_reminders', open)) as SnoozedReminder[]).filter(({ at }) => Date.parse(at) > Date.now());

/** Keeps a reminder for later, in place of the same one put off before. It counts from the next rebuild on. */
export const addSnooze = (snooze: SnoozedReminder, open?: Db) =>
  write(async (db) => {
    const others = (await listSnoozes(db)).filter(({ title, body }) => title !== snooze.title || body !== snooze.body);
    await setMeta('snoozed_reminders', [...others, snooze], db);
  }, open);

/** What was put off and hasn't been dealt with since. The service host's notices may have categories of their own. */
export async function snoozed(): Promise<ReminderItem[]> {
  const kept = await listSnoozes();
  const open = await Promise.all(kept.map(isOpen));
  return kept
    .filter((_, i) => open[i])
    .map(({ title, body, categoryId, data, at }) => {
      return { title, body, category: categoryId, data, when: new Date(at), about: aboutOf(data) } as ReminderItem;
    });
}

/** The lists of work that reminders are about, besides those that the register shows: what is done is on them no more. */
const WORK: Record<string, () => Promise<readonly string[]>> = {
  reports: async () => (await reportsDue()).map(({ id }) => id),
  redoses: async () => (await redosesFrom(addDays(todayIso(), -AHEAD), AHEAD)).map(redoseKey),
  herdCheck: async () => ((await herdCheckStatus()).due ? ['due'] : []),
};

/** Nothing for a notice that names no list, as one from the service host. */
function aboutOf({ about }: SnoozedReminder['data']) {
  const { list, ids } = (about ?? {}) as Partial<About>;
  return list && Array.isArray(ids) && (isFocusKey(list) || Object.hasOwn(WORK, list)) ? { list, ids } : undefined;
}

/** Of the animals that a notice asks about, those that are here and haven't come as far as it would have them. */
export async function undecided({ animalIds, to = 'Finishers' }: SnoozedReminder['data'], open?: Db) {
  const animals = await select<{ id: string }>(
    open,
    `SELECT id FROM animals WHERE id IN (SELECT value FROM json_each(?)) AND status = 'on_farm'
       AND IFNULL(groupName, '') NOT IN (SELECT value FROM json_each(?))`,
    JSON.stringify(Array.isArray(animalIds) ? animalIds : []),
    JSON.stringify(GROUPS.slice(GROUPS.indexOf(to as CattleGroup))),
  );
  return animals.map(({ id }) => id);
}

/** A notice that names nothing comes again. */
async function isOpen({ data }: SnoozedReminder) {
  const { billId, jobId, animalIds } = data;
  const about = aboutOf(data);
  if (billId) return (await dueBills(DUE_DAYS)).some(({ id }) => id === billId);
  if (jobId) return (await dueMachineJobs(DUE_DAYS)).some(({ id }) => id === jobId);
  if (about) return isOnList(about);
  return !Array.isArray(animalIds) || (await undecided(data)).length > 0;
}

async function isOnList({ list, ids }: About) {
  const work = isFocusKey(list) ? await focusIds(list) : new Set(await WORK[list]!());
  return ids.some((id) => work?.has(id));
}
