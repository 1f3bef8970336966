import { isDay, localDay, todayHere } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import type { BirthDraft, TreatmentDraft } from './draft';
import { notSaved } from './whichAnimals';

/**
 * The day that a draft is about. One without a day is about the day on which it was drawn up, which the message's id tells:
 * what calved yesterday is often confirmed this morning.
 */
export function draftDay(messageId: string, { date }: BirthDraft | TreatmentDraft) {
  const [drawnUp] = /\d{13}$/.exec(messageId) ?? [];
  return date ?? (drawnUp ? localDay(new Date(Number(drawnUp))) : todayHere());
}

/** Takes no day that a form wouldn't. */
export function checkDay(day: string) {
  if (!isDay(day)) throw notSaved(`“${day}” isn’t a day of the calendar`);
  if (day > todayHere()) throw notSaved(`${dayAndYear(day)} is still to come`);
}
