import { groupBy } from '@/lib/base/groupBy';
import type { ReminderItem } from './reminderTimes';

/** A phone keeps no more than 64 notices waiting. */
const MOST = 60;

const byTime = (reminders: readonly ReminderItem[]) =>
  [...reminders].sort((one, other) => one.when.getTime() - other.when.getTime());

/** What a reminder is about. */
export const thingsOf = ({ about, data }: ReminderItem) =>
  about?.ids.map((id) => `${about.list} ${id}`) ?? [data?.billId, data?.jobId].filter(Boolean);

/** Of several at one moment about the same things only the first: one put off may meet the next of its kind. */
export function once(reminders: readonly ReminderItem[]) {
  const said = new Set<string>();
  return reminders.filter((reminder) => {
    const things = thingsOf(reminder).map((thing) => `${reminder.when.getTime()} ${thing}`);
    const isNew = !things.length || things.some((thing) => !said.has(thing));
    for (const thing of things) said.add(thing);
    return isNew;
  });
}

/**
 * As many as the phone keeps, the earliest first. Where there are more, the animals of a morning share a reminder, and
 * what only opens a screen gives way to the deadlines.
 */
export function mostUrgent(reminders: readonly ReminderItem[]) {
  if (reminders.length <= MOST) return byTime(reminders);
  const all = byTime(sharedMornings(reminders));
  const givesWay = ({ category }: ReminderItem) => category === 'open';
  return byTime([...all.filter((one) => !givesWay(one)), ...all.filter(givesWay)].slice(0, MOST));
}

function sharedMornings(reminders: readonly ReminderItem[]) {
  const mornings = groupBy(reminders, (one) => (one.many ? `${one.when.getTime()} ${one.title}` : one));
  return [...mornings.values()].flatMap(([first, ...others]): ReminderItem[] => {
    if (!first?.many || !others.length) return first ? [first] : [];
    const { body, screen } = first.many(1 + others.length);
    const ids = [first, ...others].flatMap(({ about }) => about?.ids ?? []);
    return [{ ...first, body, data: { screen }, about: first.about && { ...first.about, ids } }];
  });
}
