import { fmtShortDate } from '@/lib/base/format';
import { newMovement } from '@/lib/herd/movement/movement';
import { tbWarnings } from '@/lib/herd/movement/movementWords';
import { buildRegister, type RegisterRow } from '@/lib/records/register';
import { assuranceFor } from '@/lib/store/health/assurance';
import { listTbTests, tbStatus } from '@/lib/store/health/tb';
import { listAnimals } from '@/lib/store/herd/animals';
import { animalWith, passportOf } from './cattle';
import { isAssured, isHere, lifeOf, mayGo, type Entry } from './diary';

type Columns = Pick<RegisterRow, 'tag' | 'dam' | 'onDate' | 'onFrom' | 'offDate' | 'offTo' | 'reported'>;

/** A line of the holding register in its columns 1 and 6 to 11, with the tags as the diary has them. */
const registerLine = ({ tag, dam, onDate, onFrom, offDate, offTo, reported }: Columns) =>
  [tag.slice(-2), dam.slice(-2), onDate.padEnd(8), onFrom.padEnd(6), offDate.padEnd(8), offTo.padEnd(15), reported]
    .join('  ')
    .trimEnd();

type Evening = {
  diary: readonly Entry[];
  /** What the app has of it. */
  written: ReadonlySet<Entry>;
  /** What BCMS has. */
  told: ReadonlySet<Entry>;
  start: string;
  today: string;
};

/** The lines that an animal should have, one for each time that it was here. */
function trueLines(life: readonly Entry[], { diary, told, start }: Evening) {
  const stays: { on?: Entry; off?: Entry }[] = [];
  for (const entry of life)
    if (entry.what === 'born') stays.push({});
    else if (entry.what === 'on') stays.push({ on: entry });
    else stays.at(-1)!.off = entry;
  // What was before that BCMS had from others.
  const reported = (way: string, entry?: Entry) =>
    entry && entry.day >= start ? [`${way} ${told.has(entry) ? 'Yes' : 'NOT YET'}`] : [];
  return stays.map(({ on, off }) => {
    const { tag, damTag: dam } = passportOf(life[0]!.animal!, diary);
    return registerLine({
      ...{ tag, dam, onDate: fmtShortDate(on?.day), offDate: fmtShortDate(off?.day) },
      onFrom: reported('On', on).length ? on!.word : '',
      offTo: off?.what === 'died' ? 'Died on holding' : (off?.word ?? ''),
      reported: [...reported('On', on), ...reported('Off', off)].join(' · '),
    });
  });
}

/**
 * What the app says this evening that isn't so. It can't know better of an animal, or a test, that waits to be written down
 * or was written down wrongly.
 */
export async function whatIsWrong(evening: Evening) {
  const { diary, written, start, today } = evening;
  const isOpen = (entry: Entry) => entry.day >= start && entry.day <= today && entry.isTrue !== written.has(entry);
  const open = diary.filter((entry) => entry.what !== 'undone' && isOpen(entry));
  const areTestsOpen = open.some(({ what }) => what === 'tested');
  const records = new Map((await listAnimals()).map((animal) => [animalWith(animal.tag), animal]));
  const tests = await listTbTests();
  const { rows } = await buildRegister();
  const wrong: string[] = [];
  const check = (what: string, said: unknown, truth: unknown) =>
    said === truth || wrong.push(`${today}: ${what} ${said}, truly ${truth}`);

  const cattle = [...new Set(diary.flatMap(({ animal }) => animal ?? []))];
  for (const animal of cattle) {
    if (open.some((entry) => entry.animal === animal)) continue;
    const life = lifeOf(animal, diary, today);
    const record = records.get(animal);
    check(`${animal} is here:`, record?.status === 'on_farm', isHere(life));
    check(`${animal} is dead:`, record?.status === 'dead', life.at(-1)?.what === 'died');
    const lines = rows.filter(({ tag }) => animalWith(tag) === animal).map(registerLine);
    check('the register has\n', lines.join('\n'), trueLines(life, evening).join('\n'));
    if (!record || !isHere(life)) continue;
    check(`${animal} is assured:`, assuranceFor(record, today).assured, isAssured(life, today));
    const warnings = tbWarnings({ ...newMovement(today), going: [record] }, tests);
    if (!areTestsOpen) check(`${animal} may leave:`, !warnings.length, mayGo(animal, diary, today));
  }
  const mustStay = cattle.filter((animal) => isHere(lifeOf(animal, diary, today)) && !mayGo(animal, diary, today));
  if (!open.length) check('without a clear TB test are', (await tbStatus()).uncovered, mustStay.length);
  return wrong;
}
