import { sameTag, tagKey } from '@/lib/base/compareTags';
import { breedCode, breedName } from '@/lib/herd/breeds';
import { getFarmAssured } from '@/lib/store/health/assurance';
import { activeWithdrawals, clearFrom, mayBeOutlasted, type MeatWithdrawal } from '@/lib/store/health/withdrawals';
import { listAnimals, type AnimalRecord, type CattleKind } from '@/lib/store/herd/animals';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import { GROUPS } from '@/lib/store/herd/groups';
import { herdOf, kindOf, type Herd } from '@/lib/store/herd/kinds';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';

/** The register as the Livestock tab lists it: which animals show, and in which order. */

export async function readRegister() {
  const [animals, agent, farmAssured, withdrawals] = await Promise.all([
    listAnimals(),
    getFilingManagedByUs(),
    getFarmAssured(),
    activeWithdrawals(),
  ]);
  // They come with the earliest end first, so each animal keeps its latest.
  const held = new Map(withdrawals.map((one) => [one.animalId, withdrawalWords(one)]));
  return { animals, agent, farmAssured, held };
}

const withdrawalWords = (one: MeatWithdrawal) =>
  mayBeOutlasted(one)
    ? `In withdrawal until ${one.withdrawalEnd}`
    : `In withdrawal, clear for slaughter from ${clearFrom(one.withdrawalEnd)}`;

export type RegisterOrder = 'age' | 'young' | 'tag';

export const ORDERS: readonly { key: RegisterOrder; label: string }[] = [
  { key: 'age', label: 'Oldest first' },
  { key: 'young', label: 'Youngest first' },
  { key: 'tag', label: 'Tag number' },
];

/** Sorted once for all the searches that follow. Animals without a day of birth stand after those with one. */
export function inOrder(animals: readonly AnimalRecord[], order: RegisterOrder) {
  if (order === 'tag') {
    const { compare } = new Intl.Collator();
    return [...animals].sort((a, b) => compare(a.tag, b.tag));
  }
  const back = order === 'age' ? 1 : -1;
  return [...animals].sort((a, b) => {
    if (!a.dob || !b.dob) return Number(!a.dob) - Number(!b.dob);
    return a.dob < b.dob ? -back : a.dob > b.dob ? back : 0;
  });
}

/**
 * Finds the animals whose tag holds a text, in any letter case and spacing; all of them for a blank one. It runs at every
 * key, so the tags stand ready in one long text: to look into 12,000 small ones takes ten times as long.
 */
export function finder(animals: readonly AnimalRecord[]) {
  let length = 0;
  const tags = animals.map(({ tag }) => `${tagKey(tag)}\n`);
  const ends = tags.map((tag) => (length += tag.length));
  const all = tags.join('');
  return (text: string) => {
    const wanted = tagKey(text);
    if (!wanted) return animals;
    const found: AnimalRecord[] = [];
    let i = 0;
    for (let at = all.indexOf(wanted); at >= 0; at = all.indexOf(wanted, ends[i])) {
      while (ends[i]! <= at) i++;
      found.push(animals[i]!);
    }
    return found;
  };
}

export type RegisterFilters = {
  group: string | null;
  kind: CattleKind | 'unmarked' | null;
  breed: string | null;
};

export const NO_FILTERS: RegisterFilters = { group: null, kind: null, breed: null };
/** The group filter for the animals that are in none. */
export const UNGROUPED = 'None';

export const isFiltered = ({ group, kind, breed }: RegisterFilters) => !!(group || kind || breed);

/** Cattle that nobody has said the kind of, though their sex is known. */
export const isUnmarked = (animal: AnimalRecord) => animal.species === 'cattle' && !!animal.sex && !kindOf(animal);

export const isHere = ({ status }: AnimalRecord) => status === 'on_farm';

type Wanted = {
  herd?: Herd;
  filters?: RegisterFilters;
  ids?: ReadonlySet<string> | null;
};

/** The animals of a herd, a focus list and the filters, also those that have left. */
export function fitting(
  animals: readonly AnimalRecord[],
  { herd, filters: { group, kind, breed } = NO_FILTERS, ids }: Wanted,
) {
  return animals.filter(
    (animal) =>
      (!ids || ids.has(animal.id)) &&
      (!herd || herdOf(animal) === herd) &&
      (!group || (animal.groupName || UNGROUPED) === group) &&
      (!kind || (kind === 'unmarked' ? isUnmarked(animal) : kindOf(animal) === kind)) &&
      (!breed || sameBreed(animal.breed, breed)),
  );
}

/** The groups that a list of animals can be in or go into: the flock's only where all are sheep. */
export const groupsFor = (animals: readonly AnimalRecord[]): readonly string[] =>
  animals.length && animals.every(({ species }) => species === 'sheep') ? FLOCK_GROUPS : GROUPS;

/** Calves born here have their breed as a code, cattle off a list as a name. */
const sameBreed = (one: string | null, other: string) => breedCode(one ?? '') === breedCode(other);

/** The breeds of a list of animals by name, each once. */
export const breedsOf = (animals: readonly AnimalRecord[]) =>
  [...new Set(animals.flatMap(({ breed }) => (breed ? breedName(breedCode(breed)) : [])))].sort();

/** The animal with a tag. Where two carry it, the one on the farm, else the newer record. */
export function withTag(animals: readonly AnimalRecord[], tag: string) {
  const found = animals.filter((animal) => sameTag(animal.tag, tag));
  return found.find(isHere) ?? found[0];
}

export const animalWithTag = async (tag: string) => withTag(await listAnimals(), tag);
