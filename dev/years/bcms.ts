import { animal as beast } from '@/dev/animals';
import { herdFile } from '@/dev/host/register';
import { animalWith, passportOf } from './cattle';
import { inOrder, isHere, type Entry } from './diary';

/**
 * Plays BCMS, which knows of the farm's cattle what the farm tells it, and what others do of those that left. `written` is
 * what the farm has in its records at the moment.
 */
export function openBcms(diary: readonly Entry[], written: ReadonlySet<Entry>, start: string) {
  /** What it was told of moves and deaths, and of births. */
  const told = new Set<Entry>();

  /** Takes a report, or gives what is wrong with it. */
  function hear(what: Entry['what'], tag: string, day: string) {
    const isMeant = (entry: Entry) => entry.what === what && entry.animal === animalWith(tag) && entry.day === day;
    const meant = [...written].filter(isMeant);
    const entry = meant.find((one) => !told.has(one));
    if (entry) told.add(entry);
    return entry ? [] : [`BCMS is told ${meant.length ? 'twice' : 'wrongly'}: ${tag} ${what} ${day}`];
  }

  /** The calf has its passport. */
  const register = (tag: string) =>
    diary.forEach((entry) => entry.what === 'born' && entry.animal === animalWith(tag) && told.add(entry));

  /** The farm's herd file of a morning. */
  function list(today: string) {
    const isKnown = (entry: Entry) =>
      told.has(entry) || entry.day < start || (entry.what === 'off' && entry.isTrue && entry.day < today);
    const known = inOrder(diary.filter(isKnown));
    const here = [...new Set(known.flatMap(({ animal }) => animal ?? []))].flatMap((animal) => {
      const life = known.filter((entry) => entry.animal === animal);
      const arrivedOn = life.findLast(({ what }) => what === 'on')?.day ?? null;
      return isHere(life) ? beast({ ...passportOf(animal, diary), arrivedOn }) : [];
    });
    return herdFile(here, today);
  }

  return { told, hear, register, list };
}
