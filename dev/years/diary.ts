import { addDays, daysBetween } from '@/lib/base/days';

/**
 * What truly happens on a farm, a line for each thing, and what anybody can tell from that with a finger on the page. None of
 * it comes from the app, which is held against it.
 *
 * "04-04 off 15,16 Hawes (04-02)" was written down on 4 April: the cattle whose tags end in 15 and 16 had gone to Hawes on
 * the 2nd. What never happened says "(never)", until a later line has it "undone".
 */

/** A line as far as it is about one of the cattle. A TB test stays whole, and so does what is undone. */
export type Entry = {
  line: number;
  written: string;
  what: 'born' | 'on' | 'off' | 'died' | 'tested' | 'undone';
  /** All that the line names; nobody where it is about the whole herd. */
  who: readonly number[];
  animal?: number;
  /** Where it went to or came from, its mother, or a test's result. */
  word: string;
  /** When it happened. What never did is down for the day on which it was written. */
  day: string;
  isTrue: boolean;
};

const LINE = /^(\S+) (\w+) (\S+)(?: (\w+))?(?: \((\S+)\))?$/;
const inFull = (day: string) => (day.length > 5 ? day : `2026-${day}`);

export const readDiary = (lines: readonly string[]) =>
  lines.flatMap((text, line): Entry[] => {
    const [, written = '', what, named = '', word = '', day = written] = LINE.exec(text)!;
    const who = /^\d/.test(named) ? named.split(',').map(Number) : [];
    const isTrue = day !== 'never';
    const entry = {
      ...{ line, written: inFull(written), what: what as Entry['what'], who, word },
      ...{ day: inFull(isTrue ? day : written), isTrue },
    };
    return /tested|undone/.test(entry.what) ? [entry] : who.map((animal) => ({ ...entry, animal }));
  });

/** By their days; those of one day as they were written. */
export const inOrder = (diary: readonly Entry[]) => [...diary].sort((one, other) => one.day.localeCompare(other.day));

/** What became of an animal until a day. */
export const lifeOf = (animal: number, diary: readonly Entry[], until: string) =>
  inOrder(diary.filter((entry) => entry.animal === animal && entry.isTrue && entry.day <= until));

export const isHere = (life: readonly Entry[]) => /born|on/.test(life.at(-1)?.what ?? '');

/** Since when it has been here; '' for one that was born here. Home again within a week, it was never away. */
const hereSince = (life: readonly Entry[]) =>
  life.findLast(({ what, day }, i) => what === 'on' && !(i && daysBetween(life[i - 1]!.day, day) <= 7))?.day ?? '';

export const isAssured = (life: readonly Entry[], today: string) =>
  !hereSince(life) || daysBetween(hereSince(life), today) > 90;

/**
 * Whether an animal may leave, as far as TB goes. Whoever reads the tests from the first to the last keeps in mind until when
 * it may, whether it is in doubt, and whether there were reactors.
 */
export function mayGo(animal: number, diary: readonly Entry[], today: string) {
  const life = lifeOf(animal, diary, today);
  const born = life.find(({ what }) => what === 'born')?.day;
  const isYoung = (day: string) => !!born && daysBetween(born, day) < 42;
  let until = '';
  let isInDoubt = false;
  let areReactors = false;
  for (const { what, who, word: result, day, isTrue } of inOrder(diary)) {
    if (what !== 'tested' || !isTrue || day > today) continue;
    const isOfHerd = !who.length;
    const isAway = !isHere(life.filter((entry) => entry.day <= day));
    const isIn = isOfHerd ? !isAway && !isYoung(day) && day >= hereSince(life) : who.includes(animal);
    if (isIn) [until, isInDoubt] = [addDays(day, 60), result !== 'clear'];
    if (result === 'reactors' || (isOfHerd && isAway)) until = '';
    if (result === 'reactors' || isOfHerd) areReactors = result === 'reactors';
  }
  return !areReactors && !isInDoubt && (isYoung(today) || today <= until);
}
