import { todayIso } from '@/lib/base/days';
import { readList, readObject } from '@/lib/base/json';
import { save, type Db } from '@/lib/store/db';
import { groupLabel, type StockGroup } from '@/lib/store/herd/stockGroups';
import { id, nowIso } from '@/lib/store/ids';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { forgetRow, insert, update } from '@/lib/store/rows';
import { addFieldEvent, deleteFieldEvent, type FieldEvent, type FieldEventDetails } from './fieldEvents';
import {
  allOf,
  asItStands,
  daysIn,
  herdsOf,
  storedStays,
  whoStands,
  type GrazingStay,
  type Standing,
} from './whereStock';

/** Moving stock on the land, and what the farm's grass tells by it. */

/** How the grass was when stock went in, against what was wanted. */
export type GrassFound = 'short' | 'right' | 'long';

type Move = {
  group: StockGroup;
  /** The field or building where those stand who are moved, or null for who is nowhere yet; else where it went last. */
  from?: string | null;
  /** Left out when they only come out. */
  toFieldId?: string | null;
  on?: string | null;
  headCount?: number | null;
  grass?: GrassFound | null;
};

/** Takes those of a group who are in one place out of it, and into a field or building where one is given. */
export const moveGroup = ({ group, from, toFieldId, on, headCount, grass }: Move, open?: Db) =>
  save(async (db) => {
    const day = on || todayIso();
    const standings = await whoStands(await storedStays(db), db);
    const herds = herdsOf(group, standings.flatMap(asItStands)).filter(({ stay }) => stay);
    const herd = from === null ? undefined : (herds.find(({ stay }) => stay!.fieldId === from) ?? herds[0]);
    const going = herd ? [...herd.who, ...herd.others] : [];
    // Those who are nowhere yet go by themselves, or join a herd of which more go than stand there.
    if (!herd || (headCount ?? 0) > herd.head) {
      const placed = new Set(herds.flatMap(({ who }) => who));
      going.push(...(await allOf(group, db)).filter((one) => !placed.has(one)));
    }
    await takeOut(standings, new Set(going), group, day, db);
    if (!toFieldId) return;
    const amount = headCount ?? herd?.head ?? group.count;
    await insert(db, 'grazing', {
      id: id(),
      fieldId: toFieldId,
      groupKey: group.key,
      headCount: amount + (herd?.others.length ?? 0),
      inOn: day,
      createdAt: nowIso(),
      animalIds: JSON.stringify(going),
    });
    const found = grass ? ` — grass ${grass === 'right' ? 'about right' : grass}` : '';
    const note = `${amount} ${group.label} went in${found}`;
    const details = { group: group.key, in: true, grass: grass ?? null } as const;
    await recordGrazed({ fieldId: toFieldId, happenedOn: day, amount, note }, details, db);
    if (grass) await learn(db, grass);
  }, open);

/**
 * Takes them out of where they are, and closes the stays at which nobody is left. One that ended as its last ones were sold
 * is closed only by a move on a later day: until then they may come home, or the sale be taken back.
 */
async function takeOut(
  standings: readonly Standing[],
  going: ReadonlySet<string>,
  group: StockGroup,
  day: string,
  db: Db,
) {
  const cameOut = new Map<string, GrazingStay & { outOn: string; head: number }>();
  for (const { stay, here, endedOn } of [...standings].reverse()) {
    const listed = readList<string>(stay.animalIds);
    const left = listed.filter((who) => !going.has(who));
    const staying = here.flatMap(({ animalIds }) => readList<string>(animalIds)).filter((who) => !going.has(who));
    if (endedOn ? endedOn < day || !left.length : !staying.length) {
      const outOn = endedOn && endedOn < day ? endedOn : day;
      const inOn = stay.inOn > outOn ? outOn : stay.inOn; // one that ended before it began would never let its field rest
      await update(db, 'grazing', stay.id, { inOn, outOn, animalIds: null });
      const groupKey = here.some((herd) => herd.groupKey === group.key) ? group.key : stay.groupKey;
      const key = [stay.fieldId, groupKey, outOn].join(); // a group that went in bit by bit comes out once
      const first = cameOut.get(key) ?? { ...stay, groupKey, inOn, outOn, head: 0 };
      cameOut.set(key, { ...first, head: here.reduce((sum, { head }) => sum + head, first.head) });
    } else if (left.length < listed.length) {
      const headCount = stay.headCount && Math.min(stay.headCount, left.length);
      await update(db, 'grazing', stay.id, { headCount, animalIds: JSON.stringify(left) });
    }
  }
  for (const { id: stayId, fieldId, groupKey, headCount, inOn, outOn, head } of cameOut.values()) {
    const days = daysIn({ inOn }, outOn);
    const label = groupKey === group.key ? group.label : await groupLabel(groupKey, db);
    const event = { id: `out-${stayId}`, fieldId, happenedOn: outOn, amount: head || headCount }; // two phones write it once
    const note = `${label} came out after ${days} days`;
    await recordGrazed({ ...event, note }, { group: groupKey, out: true, days }, db);
  }
}

/**
 * Takes a record off a field. One that says that stock went in there was a mistake, and so was their stay: else the field
 * would begin to rest anew, though nobody grazed it.
 */
export const removeFieldEvent = (event: FieldEvent, open?: Db) =>
  save(async (db) => {
    await deleteFieldEvent(event.id, db);
    const { group, in: wentIn } = readObject<FieldEventDetails>(event.details);
    if (!group || !wentIn) return;
    const begun = (await storedStays(db)).filter(
      ({ fieldId, groupKey, inOn }) => fieldId === event.fieldId && groupKey === group && inOn === event.happenedOn,
    );
    const stay = begun.find(({ createdAt }) => createdAt <= event.createdAt) ?? begun[0]; // it is written just before
    if (stay) await forgetRow('grazing', stay.id, db);
  }, open);

const recordGrazed = (
  event: Pick<FieldEvent, 'fieldId' | 'happenedOn' | 'amount' | 'note'> & Partial<FieldEvent>,
  details: FieldEventDetails,
  db: Db,
) => addFieldEvent({ ...event, kind: 'grazed', amountUnit: 'head', details: JSON.stringify(details) }, db);

/** How much longer or shorter than usual this farm's grass rests, as learnt from what stock found. */
export const grassFactor = async (open?: Db) => (await metaOrNone('grassFactor', open)) || 1;

const WEIGHT = { short: 1.1, right: 1, long: 0.92 };

async function learn(db: Db, grass: GrassFound) {
  const factor = (await grassFactor(db)) * (0.7 + 0.3 * WEIGHT[grass]);
  await setMeta('grassFactor', Math.round(Math.min(1.6, Math.max(0.7, factor)) * 100) / 100, db);
}
