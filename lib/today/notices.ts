import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { dismissNotice, listenForActions, notifyNow, setButtons, showWhileOpen, type Press } from '@/lib/device/notify';
import { atMost } from '@/lib/link/atMost';
import { flushSupport } from '@/lib/link/support/supportQueue';
import { syncNow } from '@/lib/link/sync/sync';
import { dayToTickOff, tickOff } from '@/lib/money/tickOff';
import { isWorkerPhone } from '@/lib/staff/worker';
import { write, type Db } from '@/lib/store/db';
import { addMachineJob, latestJobs, listMachineJobs } from '@/lib/store/health/machines';
import { setAnimalGroupMany } from '@/lib/store/herd/animals';
import { meta, setMeta } from '@/lib/store/meta';
import { queueSupportMessage } from '@/lib/store/talk/support';
import { CATEGORIES } from './noticeButtons';
import { rescheduleDeadlineNotifications } from './reminders';
import { nineIn } from './reminderTimes';
import { addSnooze, undecided } from './snoozes';

let registered: Promise<unknown> | undefined;

/**
 * Tells the phone of the categories, once however many ask, and one after another: of those that an iPhone is told of
 * together it keeps only the last. One that it refuses costs the others nothing.
 */
export const setupNotificationActions = () =>
  (registered ??= (async () => {
    for (const [category, buttons] of Object.entries(CATEGORIES)) await setButtons(category, buttons).catch(() => {});
  })());

/** What must be in place before the app draws anything, and when a notice's button starts it without a screen. */
export function prepareNotices() {
  showWhileOpen();
  void setupNotificationActions();
  listenForActions(async (press) => {
    if (await handleNotificationAction(press)) return;
    void dismissNotice(press.notice.id);
    const route = press.notice.data?.screen;
    if (typeof route !== 'string' || !route.startsWith('/')) return;
    // While its phone works for another farm, this one is put away.
    if (!(await isWorkerPhone().catch(() => false))) open(route);
  });
}

type Data = Record<string, unknown>;
type Work = (data: Data, press: Press, db: Db) => Promise<unknown> | undefined;

/**
 * What each button does that leaves the app closed. One whose notice lacks what it needs does nothing, and that of an old
 * notice does nothing that was done or decided since.
 */
const WORK: Record<string, Work> = {
  paid: ({ billId }, _press, db) => payBill(String(billId), db),
  breed: (data, _press, db) => moveInto('Breeding', data, db),
  finish: (data, _press, db) => moveInto('Finishers', data, db),
  move: (data, _press, db) => moveInto(data.to, data, db),
  serviced: ({ jobId }, _press, db) => repeatService(jobId, db),
  reply: (_data, { text = '' }, db) => (text.trim() ? queueSupportMessage(text.trim(), null, db) : undefined),
  tomorrow: (_data, press, db) => putOff(press, nineIn(1, new Date()), db),
  week: (_data, press, db) => putOff(press, nineIn(7, new Date()), db),
  later: (_data, press, db) => putOff(press, new Date(Date.now() + 3 * HOUR_MS), db),
};

const HOUR_MS = 3_600_000;

/** Does what a notice's button stands for; false when the notice's own screen is to be opened instead. */
export async function handleNotificationAction(press: Press) {
  const work = WORK[press.button ?? ''];
  if (!work) return false;
  try {
    if (!(await doOnce(press, work))) return true;
  } catch {
    await notifyNow({
      title: titleOf(press),
      body: 'That didn’t save. Open Tavrel and do it there.',
      category: 'open',
      data: { screen: press.notice.data?.screen },
    }).catch(() => {});
    return true;
  } finally {
    void dismissNotice(press.notice.id); // what follows may take a while
  }
  await atMost(MOST_SECONDS, passOn(press));
  return true;
}

/** A slow phone takes a while to send a big farm. What hasn't gone by then goes when the farmer opens Tavrel. */
const MOST_SECONDS = 60;

/** Has the reminders and the farm's other phones know of it. Android ends a closed app's code as soon as this is done. */
async function passOn({ button }: Press) {
  await rescheduleDeadlineNotifications(); // with the app closed no sync would see to it
  await Promise.allSettled([syncNow(), button === 'reply' && flushSupport()]);
}

/**
 * Does a press's work unless it was done before, and says so. Android hands over a button pressed while the app was
 * closed a second time when the farmer opens it, so the press is noted in the same save.
 */
const doOnce = (press: Press, work: Work) =>
  write(async (db) => {
    const handled = await meta('handledPresses', db);
    if (handled.includes(press.id)) return false;
    await work(press.notice.data ?? {}, press, db);
    await setMeta('handledPresses', [...handled, press.id].slice(-50), db);
    return true;
  });

/** Whoever presses it has just paid, unless the bill has its receipt. */
const payBill = async (billId: string, db: Db) =>
  tickOff('bill', billId, (await dayToTickOff('bill', billId, db)) ?? todayIso(), db);

const moveInto = async (group: unknown, data: Data, db: Db) =>
  typeof group === 'string' && setAnimalGroupMany(await undecided(data, db), group, db);

/**
 * Records the service as done again today, and the next one as far off as it was last time. Two phones have the same notice,
 * and pressed on both it is one service.
 */
async function repeatService(jobId: unknown, db: Db) {
  const last = latestJobs(await listMachineJobs(db)).find(({ id }) => id === jobId);
  if (!last) return;
  const { machine, job, doneOn, nextDue: due } = last;
  const today = todayIso();
  const apart = isDay(doneOn) && isDay(due) ? daysBetween(doneOn, due) : 0;
  const nextDue = apart > 0 ? addDays(today, apart) : null;
  await addMachineJob({ id: `${last.id}-again`, machine, job, doneOn: today, nextDue }, db);
}

const titleOf = ({ notice }: Press) => notice.title || 'Tavrel';

/** By the time it comes again, what was due "tomorrow" no longer is; the text below still has the day. */
function putOff(press: Press, at: Date, db: Db) {
  const { body, data = {}, category } = press.notice;
  const title = titleOf(press).replace(/ tomorrow$/, '');
  return addSnooze({ title, body, data, categoryId: category, at: at.toISOString() }, db);
}

let opener: ((route: string) => void) | undefined;
let waiting: string | undefined;

function open(route: string) {
  if (opener) opener(route);
  else waiting = route;
}

/**
 * Hands the route of each tapped notice to `handler`, until the function that it returns is called. A route tapped
 * while nobody could open it is handed over at once; of several only the latest.
 */
export function onNotificationOpen(handler: (route: string) => void) {
  opener = handler;
  const route = waiting;
  waiting = undefined;
  if (route) handler(route);
  return () => {
    if (opener === handler) opener = undefined;
  };
}
