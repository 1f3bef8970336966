import { todayIso } from '@/lib/base/days';
import { saveCalf } from '@/lib/herd/breeding/birthTags';
import { saveDeaths } from '@/lib/herd/death';
import { readToFile, shareCtsFile } from '@/lib/herd/filing/toFile';
import { readHerdFile } from '@/lib/herd/import/importHerd';
import { cattleToGo, newMovement, saveMovement } from '@/lib/herd/movement/movement';
import { takeBackMistake } from '@/lib/herd/register/byMistake';
import { addTbTest, deleteTbTest, listTbTests, type TbResult } from '@/lib/store/health/tb';
import { listAnimals, markPassportApplied } from '@/lib/store/herd/animals';
import { passportDeadlines } from '@/lib/store/herd/deadlines';
import { addListed, markGone } from '@/lib/store/herd/herdImport';
import { markManyReported, markReported } from '@/lib/store/herd/reports';
import { animalWith, kindOf, passportOf } from './cattle';
import type { Entry } from './diary';

/** What a farmer does in the app, by the saves that its screens call. */

/** Writes down a line of the diary, and gives the cattle about which he is then told to ring BCMS. */
export async function writeDown({ what, who, word, day }: Entry, diary: readonly Entry[]): Promise<number[]> {
  const named = async () => (await listAnimals()).filter(({ tag }) => who.includes(animalWith(tag)));
  const picked = async () => {
    const found = (await cattleToGo()).filter(({ tag }) => who.includes(animalWith(tag)));
    if (found.length < who.length) throw new Error('The form lacks some of them');
    return found;
  };
  if (what === 'born')
    for (const animal of who) {
      const { tag: calfTag, ...calf } = passportOf(animal, diary);
      await saveCalf({ ...calf, calfTag, species: 'cattle' });
    }
  if (what === 'off') await saveMovement({ ...newMovement(day), place: word, going: await picked() });
  if (what === 'on') {
    const coming = who.map((animal) => ({ ...passportOf(animal, diary), kind: kindOf(animal), cameBack: true }));
    await saveMovement({ ...newMovement(day), direction: 'on', place: word, coming });
  }
  if (what === 'died') await saveDeaths({ dead: await picked(), date: day });
  if (what === 'tested') {
    const animalIds = (await named()).map(({ id }) => id);
    await addTbTest({ testedOn: day, kind: who.length ? 'some' : 'herd', result: word as TbResult, animalIds });
  }
  if (what !== 'undone') return [];

  if (!who.length) {
    const tests = (await listTbTests()).sort((one, other) => one.createdAt.localeCompare(other.createdAt));
    await deleteTbTest(tests.at(-1)!.id);
  }
  const toRing: number[] = [];
  for (const animal of await named()) if (await takeBackMistake(animal)) toRing.push(animalWith(animal.tag));
  return toRing;
}

export const REPORTED: Record<string, Entry['what']> = { movement_on: 'on', movement_off: 'off', death: 'died' };
const IN_FILE: Record<string, Entry['what']> = { 2: 'on', 3: 'off', 7: 'died' };

type Report = [what: Entry['what'], tag: string, day: string];

/** Tells BCMS all that is owed: with the upload file, or by phone, one after the other. */
export async function tellBcms(withFile: boolean): Promise<Report[]> {
  const { due } = await readToFile();
  if (!withFile) {
    for (const { id } of due) await markReported(id);
    return due.map(({ kind, animalTag, happenedAt }) => [REPORTED[kind]!, animalTag, happenedAt]);
  }
  const { csv } = await shareCtsFile(due);
  await markManyReported((await readToFile()).together);
  const lines = csv.split('\r\n').slice(1);
  return lines.map((line) => {
    const [tag = '', code = '', day = ''] = line.split(',').slice(4);
    return [IN_FILE[code]!, tag, day.split('/').reverse().join('-')];
  });
}

/** Applies for the calves' passports, and gives their tags. */
export async function registerCalves() {
  const calves = await passportDeadlines();
  for (const { animalId } of calves) await markPassportApplied(animalId);
  return calves.map(({ tag }) => tag);
}

/** Compares the herd with BCMS's file, adds what that has, and marks as gone what it lacks. Says how many differed. */
export async function compareWith(file: string) {
  const { toAdd, gone } = (await readHerdFile(file))!;
  if (toAdd.length) await addListed(toAdd);
  await markGone(gone, 'moved_off', todayIso());
  return toAdd.length + gone.length;
}
