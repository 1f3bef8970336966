import { addDays } from '@/lib/base/days';
import type { NewWeight } from '@/lib/store/herd/events';
import type { Weighing } from '@/lib/store/herd/weighings';

/** A session that was weighed live is in the weigh head's file once more. Here its weighings are found again. */

/** What is on record of each animal, by its id. */
type Before = ReadonlyMap<string, readonly Weighing[]>;

/** Whether the phone may have taken one weight and the weigh head the other: it rounds, and may settle sooner. */
export const isSameWeight = (kg: number, other: number) => Math.abs(kg - other) <= 1;

/** The day of a file that names none: that on which most of its animals weighed the same, if there is one. */
export function dayOnRecord(lines: readonly Omit<NewWeight, 'date'>[], before: Before) {
  const counts = new Map<string, number>();
  for (const { animalId, kg } of lines) {
    const same = (before.get(animalId) ?? []).filter((weighing) => isSameWeight(weighing.kg, kg));
    for (const day of new Set(same.map(({ date }) => date))) counts.set(day, (counts.get(day) ?? 0) + 1);
  }
  const [day, count] = [...counts].sort(([, a], [, b]) => b - a)[0] ?? ['', 0];
  return count >= 3 && count * 3 >= lines.length * 2 ? day : null; // of two ewes, both may weigh what they did last year
}

/** Finds the weighings that are on record of a line's animal and day. */
export function recordsFor(lines: readonly NewWeight[], before: Before) {
  const days = new Set(lines.map(({ date }) => date));
  const weighedOn = new Set(lines.map(({ animalId, date }) => `${animalId} ${date}`));
  return ({ animalId, date, kg }: NewWeight) => {
    const all = before.get(animalId) ?? [];
    const then = all.filter((weighing) => weighing.date === date);
    // Past midnight the weigh head begins a new day, and the phone's session keeps its own.
    const eve = addDays(date, -1);
    if (then.length || !days.has(eve) || weighedOn.has(`${animalId} ${eve}`)) return then;
    return all.filter((weighing) => weighing.date === eve && isSameWeight(weighing.kg, kg));
  };
}
