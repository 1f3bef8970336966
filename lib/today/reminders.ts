import { packFor } from '@/lib/base/regions';
import {
  askToNotify,
  cancelNotice,
  mayNotify,
  notifyNow,
  schedule,
  scheduled,
  type Scheduled,
} from '@/lib/device/notify';
import { LOOK_NOTICE } from '@/lib/land/look/look';
import { oneByOne } from '@/lib/link/oneByOne';
import { isWorkerPhone } from '@/lib/staff/worker';
import type { GroupMove } from '@/lib/store/herd/groups';
import { id } from '@/lib/store/ids';
import { meta } from '@/lib/store/meta';
import { bulls, herdCheck, passports, redoses, reports, thirtyMonths, withdrawals } from './cattleReminders';
import { isTestFarm } from './home';
import { mostUrgent, once, thingsOf } from './mostUrgent';
import { groupMoves, movesMade } from './moveReminders';
import type { Circumstances, ReminderItem } from './reminderTimes';
import { snoozed } from './snoozes';
import { bills, services, wages } from './yardReminders';

/** Each reads what it reminds of. Of reminders that come at the same moment, the earlier source's come first. */
const SOURCES: readonly ((at: Circumstances) => Promise<ReminderItem[]>)[] = [
  reports,
  passports,
  bulls,
  thirtyMonths,
  withdrawals,
  groupMoves,
  redoses,
  bills,
  herdCheck,
  wages,
  services,
  snoozed,
];

const TEST = 'test-';

/** No rebuild takes away what none has made: a test, and the morning's notice of the assistant's look. */
const stays = ({ id }: Scheduled) => id.startsWith(TEST) || id === LOOK_NOTICE;

/** Builds every scheduled reminder anew. What is asked for during a rebuild shares the one that follows it. */
export const rescheduleDeadlineNotifications = oneByOne(() => rebuild().catch(() => {}));

/**
 * A worker's own farm, put away while the phone is a staff phone, goes on reminding of its deadlines. The made-up one that he
 * looked at before he joined doesn't.
 */
async function rebuild() {
  if (!(await mayRemind())) return;
  // Whatever can't be read ends the rebuild here, and the old reminders stay.
  const isPlay = (await isWorkerPhone()) && (await isTestFarm());
  const reminders = isPlay ? [] : await planReminders(new Date());
  const planned = new Set(reminders.map(({ id }) => id));
  const old = (await scheduled()).filter((notice) => !planned.has(notice.id) && (isPlay || !stays(notice)));
  await Promise.allSettled(old.map((notice) => cancelNotice(notice.id)));
  for (const { when, ...notice } of reminders) await schedule(notice, when).catch(() => {}); // the others still count
}

let asked = false;

/** Asks once a launch: the question itself sends the app to the back and front again, which starts the next rebuild. */
async function mayRemind() {
  if (await mayNotify()) return true;
  if (asked) return false;
  asked = true;
  return askFarmer();
}

let asking: Promise<boolean> | undefined;

/** Puts the question once, however many wait for its answer: after two refusals a phone asks no more. */
const askFarmer = () => (asking ??= askToNotify().finally(() => (asking = undefined)));

/**
 * Each has the same id in every rebuild, and so takes the place of its former self: a phone that stops the app half-way, as it
 * may once the farmer has put it away, loses none that still holds.
 */
async function planReminders(now: Date) {
  const pack = packFor(await meta('region'));
  const found = await Promise.all(SOURCES.map((remindersOf) => remindersOf({ now, pack })));
  return mostUrgent(once(found.flat())).map((reminder) => {
    const { when, title, body, category, data, about } = reminder;
    const id = [when.toISOString(), title, body, thingsOf(reminder)[0]].join(' ');
    return { id, when, title, body, category, data: about ? { ...data, about } : data };
  });
}

/** Tells the farmer which cattle have just moved up a group by themselves. */
export async function announceGroupMoves(moves: readonly GroupMove[]) {
  if (!moves.length || !(await mayNotify().catch(() => false))) return;
  for (const notice of movesMade(moves)) await notifyNow(notice).catch(() => {});
}

/** Shows the farmer in a few seconds what a reminder looks like; false when the phone allows none. */
export async function sendTestReminder() {
  try {
    if (!(await askFarmer())) return false;
    const body = 'This is the tap on the shoulder. Real ones come at 9am when a deadline is close.';
    await schedule({ id: TEST + id(), title: 'Reminders are on', body }, 5);
    return true;
  } catch {
    return false;
  }
}

/** Whether the phone lets reminders through, and how many wait. */
export async function reminderStatus() {
  const granted = await mayNotify().catch(() => false);
  const waiting = granted ? await scheduled().catch(() => null) : null;
  return waiting ? { granted, count: waiting.length } : { granted: false, count: 0 };
}
