import { bareTag, sameTag, tagKey } from '@/lib/base/compareTags';
import { todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { isTag, spacedTag } from '@/lib/base/tags';
import { choose } from '@/lib/device/dialogs';
import { aboutMother } from '@/lib/herd/breeding/birth';
import { select } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { kindLabel } from '@/lib/store/herd/kinds';
import { notSaved } from './notSaved';

/**
 * The animals that a piece of a tag fits: those whose tag ends so, else all that hold it. One that has it whole comes before
 * others, but not before those with a full ear tag: a calf may be down by the end of its tag alone.
 */
export function animalsWith(piece: string, animals: readonly AnimalRecord[]): AnimalRecord[] {
  const wanted = bareTag(piece);
  if (!wanted) return [];
  const holding = animals.filter(({ tag }) => bareTag(tag).includes(wanted));
  // One that two phones wrote down is one animal.
  const each = [...groupBy(holding, ({ species, tag }) => species + tagKey(tag)).values()].flatMap(
    ([first]) => first ?? [],
  );
  const ending = each.filter(({ tag }) => bareTag(tag).endsWith(wanted));
  const isWhole = ({ tag }: AnimalRecord) => bareTag(tag) === wanted;
  if (ending.some(isWhole)) return ending.filter((animal) => isWhole(animal) || isTag(animal.tag));
  return ending.length ? ending : each;
}

/** Whether a piece is the end of this animal's tag, and of none that has left since: many are treated before they die. */
async function isItsEnd(piece: string, animal: AnimalRecord, day: string) {
  const wanted = bareTag(piece);
  const ends = ({ tag }: AnimalRecord) => bareTag(tag).endsWith(wanted);
  if (wanted.length < 2 || !ends(animal)) return false;
  const left = await select<AnimalRecord>(
    undefined,
    `SELECT * FROM animals WHERE status <> 'on_farm' AND id IN
       (SELECT animalId FROM events WHERE type IN ('death', 'movement_off') AND happenedAt >= ?)`,
    day,
  );
  return !left.some(ends);
}

/** A dialog holds six buttons, of which two are for all and for none. */
const MOST = 4;

/**
 * Says which of the animals that a piece of a tag fits was meant on a day. The farmer is asked, unless it is one's whole
 * tag or the end of one alone; it gives none where he says so.
 */
export async function whichOf(
  piece: string,
  animals: readonly AnimalRecord[],
  day: string,
  { orAll = false } = {},
): Promise<readonly AnimalRecord[]> {
  const [only, other] = animals;
  if (only && !other && (sameTag(only.tag, piece) || (await isItsEnd(piece, only, day)))) return animals;
  if (animals.length > MOST) throw notSaved(`${animals.length} animals have ${piece} in their tag`);

  const about = (animal: AnimalRecord) =>
    [spacedTag(animal.tag), animal.species === 'sheep' && 'sheep', kindLabel(animal), aboutMother(animal, todayIso())]
      .filter(Boolean)
      .join(' · ');
  const all = animals.length === 2 ? 'Both of them' : `All ${animals.length} of them`;
  const isOneKind = new Set(animals.map(({ species }) => species)).size === 1;
  const pressed = await choose(`Which one is ${piece}?`, animals.map(about).join('\n\n'), [
    ...animals.map(({ tag }) => spacedTag(tag)),
    ...(orAll && isOneKind && animals.length > 1 ? [all] : []),
    { label: 'None of these', style: 'cancel' },
  ]);
  return pressed === all ? animals : animals.filter(({ tag }) => spacedTag(tag) === pressed);
}
