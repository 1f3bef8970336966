import { daysBetween, isDay } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { readList } from '@/lib/base/json';
import { select, type Db } from '@/lib/store/db';
import { flockLows } from '@/lib/store/herd/flockLows';
import type { StockGroup } from '@/lib/store/herd/stockGroups';
import { comingsAndGoings, lastWord } from '@/lib/store/herd/whereabouts';
import type { Row } from '@/lib/store/schema';
import { ALL_OF_IT } from './stayLists';

/**
 * Where stock stands: whoever went into a field is there until it is moved, sold or dead. A stay keeps who went in, and the
 * rest follows from where these are now: nothing that sells them, or gives them another group, has to tell the land.
 */

/** A stock group's stay in a field or building; open while any of it are there. `cameAs` is the group that went in. */
export type GrazingStay = Row<'grazing'> & { cameAs?: string };

export const isOpenStay = ({ outOn }: Pick<GrazingStay, 'outOn'>) => !isDay(outOn);

/** Whole days that a group has been in, by a day. */
export const daysIn = ({ inOn }: Pick<GrazingStay, 'inOn'>, day: string) =>
  isDay(inOn) ? Math.max(0, daysBetween(inOn, day)) : 0;

/** As the phones wrote them down, the newest first. An open one lists who went in, counted sheep by their group's key. */
export const storedStays = (open?: Db) =>
  select<GrazingStay>(open, 'SELECT * FROM grazing ORDER BY inOn DESC, createdAt DESC');

/** Who went in at the open stays, and when to another one after it: two phones may each have moved them. */
const WENT_IN = `went AS (
  SELECT grazing.id AS stay, value AS who,
    LEAD(inOn) OVER (PARTITION BY value ORDER BY inOn, createdAt, grazing.id) AS movedOn
  FROM grazing, json_each(IIF(json_valid(animalIds), animalIds, ${ALL_OF_IT})) WHERE IFNULL(outOn, '') = '')`;

/** All stock by what a stay lists it by, with its group of now: animals one by one, counted sheep as their group. */
const STOCK = `stock (who, groupKey, head) AS (
  SELECT id, species || ':' || IFNULL(groupName, ''), 1 FROM animals WHERE status = 'on_farm'
  UNION ALL SELECT 'flock:' || id, 'flock:' || id, headCount FROM flock WHERE headCount > 0)`;

/** All of a group, wherever they are. */
export const allOf = async ({ key }: Pick<StockGroup, 'key'>, open?: Db) =>
  (await select<{ who: string }>(open, `WITH ${STOCK} SELECT who FROM stock WHERE groupKey = ?`, key)).map(
    ({ who }) => who,
  );

const HERE = `WITH ${WENT_IN}, ${STOCK}
  SELECT stay, groupKey, TOTAL(head) AS head, json_group_array(who) AS animalIds
  FROM went JOIN stock USING (who) WHERE movedOn IS NULL GROUP BY stay, groupKey ORDER BY groupKey`;

type Here = { stay: string; groupKey: string; head: number; animalIds: string };

/** An open stay, with the groups of it that are there now, or else the day on which the last one left. */
export type Standing = { stay: GrazingStay; here: readonly Here[]; endedOn: string | null };

/** Who is where, by the open ones of the stored stays. */
export async function whoStands(stored: readonly GrazingStay[], open?: Db): Promise<Standing[]> {
  const stays = stored.filter(isOpenStay);
  if (!stays.length) return [];
  const lowOf = await flockLows(open);
  const groups = groupBy(await select<Here>(open, HERE), ({ stay }) => stay);
  const all = stays.map((stay): Standing => {
    let room = stay.headCount ?? Infinity; // fewer than the group may have gone in: who of them, nobody said
    const here = (groups.get(stay.id) ?? []).map((group) => {
      const head = Math.min(group.head, room, lowOf(group.groupKey, stay.createdAt)?.heads ?? Infinity);
      room -= head;
      return { ...group, head };
    });
    return { stay, here: here.filter(({ head }) => head), endedOn: null };
  });
  const left = all.filter(({ here }) => !here.length).map(({ stay }) => stay);
  const days = left.length ? await daysLeft(left, lowOf, open) : null;
  return all.map((standing) => ({ ...standing, endedOn: days?.get(standing.stay.id) ?? null }));
}

/** The days on which the last ones left stays where nobody is any more. */
async function daysLeft(
  stays: readonly GrazingStay[],
  lowOf: Awaited<ReturnType<typeof flockLows>>,
  open?: Db,
): Promise<ReadonlyMap<string, string>> {
  const days = new Map(stays.map(({ id, inOn }) => [id, inOn]));
  const went = await select<{ stay: string; who: string; movedOn: string | null }>(
    open,
    `WITH ${WENT_IN} SELECT * FROM went WHERE stay IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...days.keys()]),
  );
  const gone = went.filter(({ movedOn }) => !movedOn).map(({ who }) => who);
  const events = groupBy(await comingsAndGoings(gone, open), ({ animalId }) => animalId);
  const began = new Map(stays.map(({ id, createdAt }) => [id, createdAt]));
  for (const { stay, who, movedOn } of went) {
    const day = movedOn ?? lowOf(who, began.get(stay)!)?.on ?? lastWord(events.get(who) ?? [])?.happenedAt;
    if (day && day > days.get(stay)!) days.set(stay, day);
  }
  return days;
}

/** A stay once for each group that stands there, as some who went in have grown up since; one without any has ended. */
export const asItStands = ({ stay, here, endedOn }: Standing): GrazingStay[] =>
  here.length
    ? here.map(({ groupKey, head, animalIds }) => ({
        ...stay,
        groupKey,
        cameAs: stay.groupKey,
        headCount: head,
        animalIds,
      }))
    : [{ ...stay, outOn: endedOn }];

/** All stays as they are now, the newest first. */
export async function listStays(open?: Db): Promise<GrazingStay[]> {
  const stays = await storedStays(open);
  const now = new Map((await whoStands(stays, open)).map((standing) => [standing.stay.id, asItStands(standing)]));
  return stays.flatMap((stay) => now.get(stay.id) ?? stay);
}

/** Each group's open stay by the group's key, out of a list with the newest first. */
export function whereNow(stays: readonly GrazingStay[]) {
  const now = new Map<string, GrazingStay>();
  for (const stay of stays) if (isOpenStay(stay) && !now.has(stay.groupKey)) now.set(stay.groupKey, stay);
  return now;
}

/** How many of each group are at a place's stays. */
export function headsAt(stays: readonly GrazingStay[], groups: readonly StockGroup[]) {
  const heads = new Map<StockGroup, number>();
  for (const stay of stays) {
    const group = isOpenStay(stay) && groups.find(({ key }) => key === stay.groupKey);
    if (group) heads.set(group, (heads.get(group) ?? 0) + stay.headCount!);
  }
  return heads;
}

/**
 * Those of a group that are in one place, as its stays list them; without a stay, those who are nowhere on the map yet. The
 * `others` came there with them, as the same group, and have grown out of it: they go wherever these go, or some would stay
 * behind at every move.
 */
export type Herd = {
  group: StockGroup;
  stay: GrazingStay | null;
  head: number;
  who: readonly string[];
  others: readonly string[];
};

const listedAt = (stays: readonly GrazingStay[]) => stays.flatMap(({ animalIds }) => readList<string>(animalIds));

/** Where a group is: one place, as a rule, and the one that it went into last comes first. */
export function herdsOf(group: StockGroup, stays: readonly GrazingStay[]): Herd[] {
  const its = stays.filter((stay) => isOpenStay(stay) && stay.groupKey === group.key);
  const herds = [...groupBy(its, ({ fieldId }) => fieldId).values()].map((there): Herd => {
    const ids = new Set(there.map(({ id }) => id));
    const others = stays.filter((stay) => ids.has(stay.id) && stay.cameAs === group.key && !its.includes(stay));
    const head = there.reduce((sum, { headCount }) => sum + headCount!, 0);
    return { group, stay: there[0]!, head, who: listedAt(there), others: listedAt(others) };
  });
  const listed = listedAt(its);
  const elsewhere = listed.includes(group.key) ? 0 : group.count - listed.length; // counted sheep go as one
  return elsewhere > 0 ? [...herds, { group, stay: null, head: elsewhere, who: [], others: [] }] : herds;
}
