import { isDay, todayHere } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';

/** Says why a draft can't be saved from the chat, and where it can. */
export const notSaved = (why: string) => new Error(`${why} — record it from the Record tab.`);

/** Takes no day that a form wouldn't. */
export function checkDay(day: string) {
  if (!isDay(day)) throw notSaved(`“${day}” isn’t a day of the calendar`);
  if (day > todayHere()) throw notSaved(`${dayAndYear(day)} is still to come`);
}
