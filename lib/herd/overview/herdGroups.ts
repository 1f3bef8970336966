import { tagKey } from '@/lib/base/compareTags';
import { fmtCount } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { endingFirst } from '@/lib/herd/tags/endingFirst';
import { ageLabel } from '@/lib/store/herd/ages';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { FLOCK_GROUPS, type FlockGroupRecord } from '@/lib/store/herd/flock';
import { GROUPS } from '@/lib/store/herd/groups';
import { kindOf } from '@/lib/store/herd/kinds';

/** How each herd divides into groups. */

export type GroupEntry = { group: string; label?: string; count: number };

export type HerdGroups = {
  total: number;
  /** In the order in which they are shown. */
  groups: GroupEntry[];
  /** The animals listed under each group. */
  listed: Map<string, AnimalRecord[]>;
  /** The sheep of each group that are counted by head. */
  counted: Map<string, number>;
};

export const NO_GROUP = 'Not in a group';
const DAIRY_GROUPS = ['Lactating cows', 'Dry cows', 'Heifers', 'Heifer calves'] as const;
const DAY_MS = 86_400_000;
/** How long a cow counts as in milk after she calved. */
const LACTATION_DAYS = 305;

/** Groups that are there with nobody in them; whoever is in none of them comes last. */
function standing(members: readonly AnimalRecord[], names: readonly string[], groupOf: (one: AnimalRecord) => string) {
  const listed = groupBy(members, groupOf);
  const count = (group: string) => listed.get(group)?.length ?? 0;
  const groups: GroupEntry[] = names.map((group) => ({ group, count: count(group) }));
  if (count(NO_GROUP)) groups.push({ group: NO_GROUP, count: count(NO_GROUP) });
  return { total: members.length, groups, listed, counted: new Map<string, number>() };
}

export function beefGroups(members: readonly AnimalRecord[]): HerdGroups {
  const names: readonly string[] = GROUPS;
  const herd = standing(members, names, ({ groupName }) =>
    groupName && names.includes(groupName) ? groupName : NO_GROUP,
  );
  return { ...herd, groups: herd.groups.map((entry) => ({ ...entry, label: groupTitle(entry.group) })) };
}

export const groupTitle = (group: string) => (group === 'Calf' ? 'Calves' : group);

/** What a dairy herd's groups go by besides the animals: calvings and dryings-off, by tag. */
type Milking = { lastCalvings: ReadonlyMap<string, string>; driedOff: ReadonlySet<string> };

export const dairyGroups = (members: readonly AnimalRecord[], { lastCalvings, driedOff }: Milking, now: number) =>
  standing(members, DAIRY_GROUPS, (animal) => {
    const tag = tagKey(animal.tag);
    return dairyGroupOf(animal, lastCalvings.get(tag) ?? null, now, driedOff.has(tag));
  });

type Milker = Pick<AnimalRecord, 'groupName' | 'sex' | 'maleType' | 'femaleType' | 'dob'>;

/** Where an animal of the dairy herd stands: in the group that it was put into, else where its calvings put it. */
export function dairyGroupOf(animal: Milker, lastCalving: string | null, now: number, driedOff = false): string {
  const daysSince = (day: string) => (now - Date.parse(day)) / DAY_MS;
  const given = DAIRY_GROUPS.find((group) => group === animal.groupName);
  if (given) return given;
  if (animal.sex !== 'female') return NO_GROUP;
  if (driedOff) return 'Dry cows';
  if (lastCalving) return daysSince(lastCalving) <= LACTATION_DAYS ? 'Lactating cows' : 'Dry cows';
  if (kindOf(animal) === 'cow') return 'Lactating cows';
  return animal.dob && daysSince(animal.dob) < 365 ? 'Heifer calves' : 'Heifers';
}

type Counted = Pick<FlockGroupRecord, 'name' | 'headCount'>;

/** The usual sheep group of that name, in any letter case. */
export const usualGroup = (name: string | null) =>
  FLOCK_GROUPS.find((known) => known.toLowerCase() === name?.toLowerCase());

/** Sheep are counted in groups, and where they are tagged also listed. */
export function sheepGroups(members: readonly AnimalRecord[], flock: readonly Counted[]): HerdGroups {
  const counted = new Map<string, number>();
  for (const { name, headCount } of flock) {
    const group = usualGroup(name) ?? name;
    counted.set(group, (counted.get(group) ?? 0) + headCount);
  }
  const listed = groupBy(members, ({ groupName }) => groupName || 'Tagged');
  const groups = [...new Set([...counted.keys(), ...listed.keys()])]
    .map((group) => ({ group, count: (counted.get(group) ?? 0) + (listed.get(group)?.length ?? 0) }))
    .filter(({ count }) => count > 0);
  return { total: groups.reduce((sum, { count }) => sum + count, 0), groups, listed, counted };
}

/** The groups that have anyone in them. */
export const filled = (groups: readonly GroupEntry[]) => groups.filter(({ count }) => count > 0);

/** The oldest first, those without a day of birth before them. */
export const oldestFirst = (animals: readonly AnimalRecord[]) =>
  [...animals].sort((a, b) => ((a.dob ?? '') < (b.dob ?? '') ? -1 : (a.dob ?? '') > (b.dob ?? '') ? 1 : 0));

const MONTH_MS = 30.44 * DAY_MS;

/** An age as farmers tell it: "3 years 2 months" from two years on. */
export function ageInYears(dob: string | null, now = new Date()) {
  if (!dob) return null;
  const months = Math.floor((now.getTime() - Date.parse(dob)) / MONTH_MS);
  if (!(months >= 24)) return ageLabel(dob, now);
  const over = months % 12;
  return `${Math.floor(months / 12)} years${over ? ` ${fmtCount(over, 'month')}` : ''}`;
}

/** The animals with that text in their tag or breed; those whose tag ends with it come first. */
export function findInGroup(animals: readonly AnimalRecord[], text: string) {
  const wanted = tagKey(text);
  if (!wanted) return animals;
  const found = animals.filter(({ tag, breed }) => tagKey(tag).includes(wanted) || tagKey(breed).includes(wanted));
  return endingFirst(found, wanted);
}
