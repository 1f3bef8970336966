import { chanceFrom } from '@/dev/chance';
import { addDays } from '@/lib/base/days';
import type { NewRow } from '@/lib/store/rows';
import { TABLE_NAMES, type Table } from '@/lib/store/schema';

export type Rows = { [T in Table]: NewRow<T>[] };

/** What the parts of the farm are made with: chance from a seed, days told from today, and the rows made so far. */
export type Maker = ReturnType<typeof maker>;

export function maker(seed: number, today: string, cattle: number, prefix = 'farm') {
  const rows = Object.fromEntries(TABLE_NAMES.map((table) => [table, []])) as unknown as Rows;
  const chance = chanceFrom(seed);
  const whole = (from: number, to: number) => from + Math.floor(chance() * (to - from + 1));
  let made = 0;
  const days = new Map<number, string>();
  return {
    rows,
    today,
    /** The cattle on the ground; all else is in proportion. */
    cattle,
    add: <T extends Table>(table: T, row: NewRow<T>) => {
      rows[table].push(row);
      return row;
    },
    id: () => `${prefix}${seed.toString(36)}${(++made).toString(36).padStart(8, '0')}`,
    /** The day that was some days ago; one to come for a number below 0. */
    ago: (back: number) => {
      const day = days.get(back) ?? addDays(today, -back);
      days.set(back, day);
      return day;
    },
    chance,
    whole,
    money: (from: number, to: number) => whole(from * 100, to * 100) / 100,
    pick: <Item>(list: readonly Item[]) => list[Math.floor(chance() * list.length)] as Item,
  };
}

/** When a row of that day was written: before whatever is written on the made-up farm from now on, also where it is today's. */
export const writtenOn = (day: string) => `${day}T00:00:00.000Z`;
