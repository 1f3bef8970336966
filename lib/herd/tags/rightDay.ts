import { isDay } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { dayAndYear } from '@/lib/base/when';
import { isSure } from '@/lib/device/dialogs';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { arrivalsAfter } from '@/lib/store/herd/whereabouts';
import { fullName } from './untagged';

/** A date wheel turned too far gives last year. It may be the other day that is wrong, so whoever says so goes on. */
const isRight = (day: string, message: string) =>
  isSure(`${dayAndYear(day)}?`, message, 'The date is right', 'Go back');

/** Asks, before a wizard saves, whether an animal died or left before it was born. */
export async function isRightDay(animals: readonly AnimalRecord[], day: string) {
  const late = animals.find(({ dob }) => isDay(dob) && isDay(day) && dob > day);
  return !late || isRight(day, `${fullName(late)} was only born on ${dayAndYear(late.dob!)}, by your register.`);
}

/** Tells, before a departure is saved, who came only after its day: such animals stay on the farm. */
export async function isDayToLeave(animals: readonly AnimalRecord[], day: string) {
  const ids = animals.map(({ id }) => id);
  const arrivals = await arrivalsAfter(day, ids).catch(() => new Map<string, string>());
  const [late, ...others] = animals.filter(({ id }) => arrivals.has(id));
  if (!late) return true;
  const who = others.length ? `${fullName(late)} and ${fmtCount(others.length, 'other')}` : fullName(late);
  const stays = others.length ? 'they stay' : 'it stays';
  return isRight(day, `${who} came after that, on ${dayAndYear(arrivals.get(late.id)!)}, so ${stays} on your farm.`);
}
