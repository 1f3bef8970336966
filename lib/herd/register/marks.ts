import { fmtCount } from '@/lib/base/format';
import { setCameAssuredMany } from '@/lib/store/health/assurance';
import {
  setAnimalGroupMany,
  setFemaleTypeMany,
  setMaleTypeMany,
  type AnimalRecord,
  type CattleKind,
} from '@/lib/store/herd/animals';

/** Marking many animals at once. Each gives the line that says what was done. */

type Ids = readonly string[];

export async function applyGroup(ids: Ids, group: string | null) {
  const animals = fmtCount(await setAnimalGroupMany(ids, group), 'animal');
  return group ? `${animals} moved into ${group}.` : `${animals} ungrouped.`;
}

const marked = (count: number, kind: CattleKind) => `${fmtCount(count, `marked ${kind}`)}.`;

export const applyMaleType = async (ids: Ids, kind: 'bull' | 'steer') => marked(await setMaleTypeMany(ids, kind), kind);

export const applyFemaleType = async (ids: Ids, kind: 'cow' | 'heifer') =>
  marked(await setFemaleTypeMany(ids, kind), kind);

export async function applyCameAssured(ids: Ids, assured: boolean) {
  const count = await setCameAssuredMany(ids, assured);
  return assured
    ? `${count} marked as from a farm-assured farm — no countdown.`
    : `${count} marked as not from an assured farm — 90 days here first.`;
}

/** What can be said of all the picked animals together, besides their group. */
export function marksFor(picked: readonly AnimalRecord[], farmAssured: boolean) {
  const all = (test: (animal: AnimalRecord) => boolean) => picked.length > 0 && picked.every(test);
  const cattle = all(({ species }) => species === 'cattle');
  return {
    males: cattle && all(({ sex }) => sex === 'male'),
    females: cattle && all(({ sex }) => sex === 'female'),
    boughtIn: farmAssured && cattle && all(({ arrivedOn }) => !!arrivedOn),
  };
}
