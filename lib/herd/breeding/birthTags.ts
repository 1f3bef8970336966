import { bareTag, sameTag } from '@/lib/base/compareTags';
import { isDay } from '@/lib/base/days';
import { inGroups } from '@/lib/base/groupBy';
import { isWholeTag, spacedTag, typedTag } from '@/lib/base/tags';
import { dayAndYear } from '@/lib/base/when';
import { Told } from '@/lib/device/dialogs';
import { isHere, withTag } from '@/lib/herd/register/register';
import { notWhole } from '@/lib/herd/tags/picking';
import { save, type Db } from '@/lib/store/db';
import {
  getAnimal,
  listAnimals,
  markPassportApplied,
  setTag,
  statusLabel,
  type AnimalRecord,
} from '@/lib/store/herd/animals';
import { recordBirth, setDam, type NewBirth } from '@/lib/store/herd/births';
import { followName } from '@/lib/store/herd/followName';
import { kindLabel } from '@/lib/store/herd/kinds';

/**
 * Which tags a birth may name. The wand easily reads the cow again in place of her calf, whose death would later be hers.
 * The saves look once more: another phone may have given the tag meanwhile.
 */

type Tags = Pick<NewBirth, 'calfTag' | 'damTag'>;

/** Whether the calf was given its mother's tag, or the end of it. */
export const isMothersTag = ({ calfTag, damTag }: Tags) =>
  !!bareTag(calfTag) && bareTag(damTag).endsWith(bareTag(calfTag));

/** Asked at every key that is typed. */
const inTags = inGroups(({ tag }: AnimalRecord) => bareTag(tag));
const having = (tag: string, animals: readonly AnimalRecord[]) => (bareTag(tag) ? inTags(bareTag(tag), animals) : []);

/** Whether a tag is that of a male, who can't be the mother. */
export function isMales(tag: string, animals: readonly AnimalRecord[]) {
  const those = having(tag, animals);
  return those.length > 0 && those.every(({ sex }) => sex === 'male');
}

/** Why a calf can't have its tag, which is another's; null where it can. */
export function whyNotCalfs(tags: Tags, animals: readonly AnimalRecord[]) {
  const { calfTag } = tags;
  if (isMothersTag(tags)) return `${spacedTag(calfTag)} is its mother’s tag.`;
  const other = withTag(having(calfTag, animals), calfTag);
  if (!other) return null;
  const { species, dob } = other;
  const about = [
    kindLabel(other) ?? species,
    isDay(dob) && `born ${dayAndYear(dob)}`,
    !isHere(other) && statusLabel(other.status),
  ];
  return `${spacedTag(calfTag)} is on your register already: ${about.filter(Boolean).join(', ')}.`;
}

export const whyNotMothers = ({ damTag }: Pick<Tags, 'damTag'>, animals: readonly AnimalRecord[]) =>
  isMales(damTag, animals) ? `${spacedTag(damTag)} is a male on your register, so it can’t be the mother.` : null;

const refuse = (why: string | null) => {
  if (why) throw new Told('Check the tag', why);
};

export const saveCalf = (birth: NewBirth) =>
  save(async (db) => {
    const animals = await listAnimals('', db);
    refuse(whyNotMothers(birth, animals) ?? whyNotCalfs(birth, animals));
    return recordBirth(birth, db);
  });

type Calf = Pick<AnimalRecord, 'id'>;

/** Gives an animal the tag that it was recorded without, with a part of, or under a wrong one; an empty text takes that away. */
export const giveTag = ({ id }: Calf, typed: string, open?: Db) =>
  save(async (db) => {
    const was = await getAnimal(id, db);
    if (!was) return;
    const calfTag = typedTag(typed);
    if (calfTag) {
      const others = (await listAnimals('', db)).filter((animal) => animal.id !== id);
      const taken = whyNotCalfs({ calfTag, damTag: was.damTag ?? '' }, others);
      refuse(taken && isWholeTag(was.tag) ? `${taken} ${CHANGE_PLACES}` : taken);
      refuse(isWholeTag(calfTag) ? null : notWhole(calfTag));
    }
    await setTag(id, calfTag, db);
    await followName(db, was);
  }, open);

const CHANGE_PLACES = 'If the two are under each other’s tags, clear this one’s first.';

/** Says who the mother is of a calf that was recorded without her tag, with a part of it, or with another cow's. */
export const giveDam = ({ id }: Calf, typed: string, open?: Db) =>
  save(async (db) => {
    const damTag = typedTag(typed);
    const animals = await listAnimals('', db);
    const calfTag = animals.find((animal) => animal.id === id)?.tag ?? '';
    refuse(
      whyNotMothers({ damTag }, animals) ??
        (bareTag(damTag) && sameTag(calfTag, damTag) ? `${spacedTag(damTag)} is the calf’s own tag.` : null) ??
        (isWholeTag(damTag) ? null : notWhole(damTag)),
    );
    await setDam(id, damTag, db);
  }, open);

/** A birth is registered under the calf's tag. One that has none here would come a second time, off the register's list. */
export async function markRegistered({ id, tag, arrivedOn }: AnimalRecord) {
  if (!arrivedOn && !isWholeTag(tag))
    throw new Told('Its tag first', 'Put its whole tag number in, then mark it done.');
  await markPassportApplied(id);
}
