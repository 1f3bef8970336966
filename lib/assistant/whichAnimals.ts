import { tagKey } from '@/lib/base/compareTags';
import { todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { spacedTag } from '@/lib/base/tags';
import { choose } from '@/lib/device/dialogs';
import { aboutMother } from '@/lib/herd/birth';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { kindLabel } from '@/lib/store/herd/kinds';

/** Says why a draft can't be saved from the talk, and where it can. */
export const notSaved = (why: string) => new Error(`${why} — record it from the Record tab.`);

/**
 * The animals that a piece of a tag may mean: those whose tag ends so, else those that have it anywhere. It is `sure`
 * where the piece is a whole tag, or the end of one alone.
 */
export function meantBy(piece: string, animals: readonly AnimalRecord[]) {
  const wanted = tagKey(piece);
  const keyOf = ({ tag }: AnimalRecord) => tagKey(tag);
  const holding = wanted ? animals.filter((animal) => keyOf(animal).includes(wanted)) : [];
  // One that two phones wrote down is one animal.
  const each = [...groupBy(holding, keyOf).values()].flatMap(([first]) => first ?? []);
  const whole = each.filter((animal) => keyOf(animal) === wanted);
  if (whole.length) return { found: whole, sure: true };
  const ending = each.filter((animal) => keyOf(animal).endsWith(wanted));
  return { found: ending.length ? ending : each, sure: ending.length === 1 && wanted.length > 1 };
}

/** A dialog holds six buttons, of which two are for all and for none. */
const MOST = 4;

/** Asks which animals are meant by a piece of a tag that may be several's; none where it is none of them. */
export async function askWhich(piece: string, animals: readonly AnimalRecord[], { orAll = false } = {}) {
  if (animals.length > MOST) throw notSaved(`${animals.length} animals have ${piece} in their tag`);
  const all = animals.length === 2 ? 'Both of them' : `All ${animals.length} of them`;
  const isOneKind = new Set(animals.map(({ species }) => species)).size === 1;
  const about = (animal: AnimalRecord) =>
    [spacedTag(animal.tag), animal.species === 'sheep' && 'sheep', kindLabel(animal), aboutMother(animal, todayIso())]
      .filter(Boolean)
      .join(' · ');
  const pressed = await choose(`Which one is ${piece}?`, animals.map(about).join('\n\n'), [
    ...animals.map(({ tag }) => spacedTag(tag)),
    ...(orAll && isOneKind && animals.length > 1 ? [all] : []),
    { label: 'None of these', style: 'cancel' },
  ]);
  return pressed === all ? animals : animals.filter(({ tag }) => spacedTag(tag) === pressed);
}
