import { todayHere } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { BREEDS } from '@/lib/herd/breeds';
import { sheepGroups } from '@/lib/herd/herdGroups';
import { monthsOld } from '@/lib/store/herd/ages';
import { animalsHere, herdCounts, type AnimalRecord } from '@/lib/store/herd/animals';
import { listFlock } from '@/lib/store/herd/flock';
import { kindOf, KINDS } from '@/lib/store/herd/kinds';
import type { LocalAnswer } from './answerLocally';
import { readCount, type Asked } from './readCount';

const COUNTS = /\b(how many|how may|how much stock|count|number of)\b/;

/** Whether a question for a head count, in lower case, uses only words that the count understands. */
export const understoodCount = (question: string) => !!readCount(question);

/** How many head the farm has of what a question asks for; null leaves it to the service host. */
export async function headCount(question: string): Promise<LocalAnswer | null> {
  const asked = COUNTS.test(question) ? readCount(question) : null;
  if (!asked) return null;
  const here = await animalsHere();
  const species = asked.species ?? 'cattle';
  const animals = here.filter((animal) => animal.species === species);
  const text = species === 'sheep' ? await countSheep(animals, asked) : await countCattle(animals, asked);
  return text ? { text } : null;
}

/** Tagged sheep, and those that are kept by head count, of which no more is known than their group's name. */
async function countSheep(tagged: readonly AnimalRecord[], asked: Asked) {
  const { total, groups } = sheepGroups(tagged, await listFlock());
  const untagged = total - tagged.length;
  if (untagged && (asked.sexes.length || asked.age)) return null;
  // Where the groups tell ewes from lambs and rams, the number of all sheep is no answer.
  if (asked.sheepSort && groups.some(({ group }) => /\b(ewe|lamb|hogg|ram|tup)s?\b/i.test(group))) return null;
  return answer(tagged, asked, { untagged });
}

async function countCattle(cattle: readonly AnimalRecord[], asked: Asked) {
  const { species, kind, group, breed } = asked;
  // On a farm of sheep alone, "no cattle" is no answer to how many animals there are.
  if (!species && !cattle.length && (await herdCounts()).sheep) return null;
  let counted = cattle;
  let note = '';
  if (kind) {
    note = unmarkedNote(cattle, kind.kind);
    counted = counted.filter((animal) => kindOf(animal) === kind.kind);
  }
  if (group) counted = counted.filter(({ groupName }) => groupName === group.group);
  if (breed) {
    if (counted.some((animal) => isUnknownCode(animal.breed))) return null;
    counted = counted.filter((animal) => breed.names.some((name) => nameOf(animal.breed).includes(name)));
    if (breed.note) note = ` ${breed.note}`;
    if (counted.some((animal) => /\bx$|cross/.test(nameOf(animal.breed)))) note += ' Crosses included.';
  }
  return answer(counted, asked, { note });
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
function answer(animals: readonly AnimalRecord[], asked: Asked, { untagged = 0, note = '' }) {
  const { species = 'cattle', kind, group, breed, sexes, age } = asked;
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
