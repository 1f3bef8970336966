import type { Href } from 'expo-router';
import { isDay } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import type { RegionPack } from '@/lib/base/regions';
import type { Notice } from '@/lib/device/notify';
import type { CATEGORIES } from './noticeButtons';

/** What a reminder is about: things on one of the lists of work that snoozes.ts knows. */
export type About = { list: string; ids: readonly string[] };

/** The address of a screen, as text: the type check knows them all. */
export type Address = Extract<Href, string>;

/** A reminder to be, with the moment it comes; `data` holds the screen that it opens, and what its buttons need. */
export type ReminderItem = Notice & {
  when: Date;
  category?: keyof typeof CATEGORIES;
  data: { screen: Address };
  about?: About;
  /** How it reads for so many animals, where one reminder must do for all of a morning. */
  many?: (count: number) => { body: string; screen: Address };
};

/** What a reminder says, whenever it comes. */
export type Reminding = Omit<ReminderItem, 'when'>;

/** What every source of reminders is handed. */
export type Circumstances = { now: Date; pack: RegionPack };

/** Nine in the morning so many days from now, where the phone is and whatever its clock does meanwhile. */
export const nineIn = (days: number, now: Date) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 9);

/** Nine in the morning so many days before a day; nothing once that has passed. */
export function at9am(day: string | null, daysBefore: number, now: Date) {
  if (!isDay(day)) return undefined;
  const moment = nineIn(-daysBefore, new Date(day));
  return moment > now ? moment : undefined;
}

/** One reminder of one thing, unless its moment has passed. */
export function remind(when: Date | undefined, notice: Reminding): ReminderItem[] {
  return when ? [{ ...notice, when }] : [];
}

/** What falls due on one day, in its order. */
type DueTogether<Item> = { when: Date; first: Item; items: readonly Item[] };

/** Puts together what is to be reminded of at the same moment, and leaves out what that has passed for. */
export function byDay<Item extends { dueDate: string }>(items: readonly Item[], daysBefore: number, now: Date) {
  const groups = groupBy(items, ({ dueDate }) => at9am(dueDate, daysBefore, now)?.getTime());
  return [...groups].flatMap(([moment, [first, ...rest]]): DueTogether<Item>[] =>
    moment && first ? [{ when: new Date(moment), first, items: [first, ...rest] }] : [],
  );
}
