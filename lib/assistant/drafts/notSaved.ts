import { isDay, todayHere, YEARS_BACK } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';

/** Says why a draft can't be saved from the chat, and where it can. */
export const notSaved = (why: string) => new Error(`${why} — record it from the Record tab.`);

/** Why a form wouldn't take a day. */
export function dayTrouble(day: string) {
  const today = todayHere();
  if (!isDay(day)) return `“${day}” isn’t a day I can be sure of`;
  if (day > today) return `${dayAndYear(day)} is still to come`;
  return parseInt(day, 10) < parseInt(today, 10) - YEARS_BACK ? `${dayAndYear(day)} is too long ago` : null;
}

export function checkDay(day: string) {
  const trouble = dayTrouble(day);
  if (trouble) throw notSaved(trouble);
}
