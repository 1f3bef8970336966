import { todayHere } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { BREEDS } from '@/lib/herd/breeds';
import { monthsOld } from '@/lib/store/herd/ages';
import { animalsHere, herdCounts, type AnimalRecord, type AnimalSpecies } from '@/lib/store/herd/animals';
import { kindOf, KINDS } from '@/lib/store/herd/kinds';
import { understoodCount, type Asked } from './understoodCount';
import { has } from './words';

const COUNTS = 'how many|how much stock|(?:head)?count|number of';

/** How many head the farm has of what a question asks for; null leaves it to the service host. */
export async function headCount(question: string) {
  const asked = has(question, COUNTS) ? understoodCount(question) : null;
  if (!asked) return null;
  const { cattle, sheep } = await herdCounts();
  // "Animals" are cattle, but on a farm of sheep alone.
  const species = asked.species ?? (sheep && !cattle ? 'sheep' : 'cattle');
  const animals = (await animalsHere()).filter((animal) => animal.species === species);
  return species === 'sheep' ? countSheep(animals, sheep, asked) : countCattle(animals, asked);
}

/**
 * Tagged sheep, and those kept by head count, whose groups go by whatever name the farmer gave them. So ewes, lambs and
 * rams are all counted as sheep, and the answer says so.
 */
function countSheep(tagged: readonly AnimalRecord[], all: number, asked: Asked) {
  const untagged = all - tagged.length;
  if (untagged && (asked.sexes.length || asked.age)) return null;
  return answer('sheep', tagged, asked, { untagged });
}

function countCattle(cattle: readonly AnimalRecord[], asked: Asked) {
  const { kind, group, breed } = asked;
  let counted = cattle;
  let note = '';
  if (kind) {
    note = unmarkedNote(cattle, kind.kind);
    counted = counted.filter((animal) => kindOf(animal) === kind.kind);
  }
  if (group) counted = counted.filter(({ groupName }) => groupName === group.group);
  if (breed) {
    const isOfIt = (animal: AnimalRecord) => breed.names.some((name) => nameOf(animal.breed).includes(name));
    // One written down as "Black Angus" may be of it, and a Blue Grey isn't.
    const mayBe = (animal: AnimalRecord) => isUnknownCode(animal.breed) || breed.words.test(nameOf(animal.breed));
    if (counted.some((animal) => mayBe(animal) && !isOfIt(animal))) return null;
    counted = counted.filter(isOfIt);
    if (breed.note) note = ` ${breed.note}`;
    if (counted.some((animal) => /\bx$|cross/.test(nameOf(animal.breed)))) note += ' Crosses included.';
  }
  return answer('cattle', counted, asked, { note });
}

function unmarkedNote(cattle: readonly AnimalRecord[], kind: string) {
  const sex = KINDS.find(({ key }) => key === kind)?.sex;
  const unmarked = cattle.filter((animal) => animal.sex === sex && !kindOf(animal)).length;
  if (!sex || !unmarked) return '';
  const kinds = sex === 'male' ? 'bull or steer' : 'cow or heifer';
  return ` ${fmtCount(unmarked, sex)} not yet marked ${kinds} — not counted. Mark them on the Livestock page.`;
}

/** A breed as a code, with its cross written apart or not: "lim x" is LIMX. */
const codeOf = (breed: string) =>
  breed
    .trim()
    .toUpperCase()
    .replace(/\s+(X|CROSS)$/, 'X');

const nameOf = (breed: string | null) => (BREEDS[codeOf(breed ?? '')] ?? breed ?? '').trim().toLowerCase();

/** Whether a breed was typed so short that it may stand for any, as "Angus" or "Char X". */
const isUnknownCode = (breed: string | null) =>
  !!breed && !BREEDS[codeOf(breed)] && /^[A-Z]{2,5}(\s+(X|CROSS))?$/i.test(breed.trim());

/** Counts by age and sex, and says it. */
function answer(
  species: AnimalSpecies,
  animals: readonly AnimalRecord[],
  { kind, group, breed, sexes, age }: Asked,
  { untagged = 0, note = '' },
) {
  const today = todayHere();
  const old = age ? animals.filter(({ dob }) => dob && monthsOld(dob, today) >= age.months) : animals;
  const labels = [kind, group, breed].flatMap((named) => named?.label ?? []);
  const phrase = [...(labels.length ? labels : [species]), ...(age ? [age.words] : [])].join(' ');
  const of = (sex: string) => old.filter((animal) => animal.sex === sex).length;
  const [sex, other] = sexes;
  if (other) {
    const unknown = old.length - of('female') - of('male');
    const rest = unknown ? ` ${unknown} with no sex recorded.` : '';
    return `${old.length} ${phrase} on the farm: ${of('female')} female, ${of('male')} male.${rest}${note}`;
  }
  const count = (sex ? of(sex) : old.length) + untagged;
  const which = sex ? `${sex} ${phrase}` : phrase;
  return count ? `${count} ${which} on the farm.${note}` : `None. No ${which} on the farm at the moment.${note}`;
}
