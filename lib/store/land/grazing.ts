import { daysBetween, isDay, todayIso } from '@/lib/base/days';
import { readObject } from '@/lib/base/json';
import { save, select, type Db } from '@/lib/store/db';
import type { StockGroup } from '@/lib/store/herd/stockGroups';
import { id, nowIso } from '@/lib/store/ids';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import { addFieldEvent, deleteFieldEvent, type FieldEvent, type FieldEventDetails } from './fieldEvents';

/** A stock group's stay in a field or building; open while the group is there. */
export type GrazingStay = Row<'grazing'>;

export const isOpenStay = ({ outOn }: Pick<GrazingStay, 'outOn'>) => !isDay(outOn);

/** Whole days that a group has been in, by a day. */
export const daysIn = ({ inOn }: Pick<GrazingStay, 'inOn'>, day: string) =>
  isDay(inOn) ? Math.max(0, daysBetween(inOn, day)) : 0;

/** As the phones wrote them down, the newest first. */
export const storedStays = (open?: Db) =>
  select<GrazingStay>(open, 'SELECT * FROM grazing ORDER BY inOn DESC, createdAt DESC');

/** The newest first; a group is in one place at a time. */
export async function listStays(open?: Db) {
  const stays = await storedStays(open);
  const now = whereNow(stays);
  return stays.map((stay) => (isOpenStay(stay) ? { ...stay, outOn: leftOn(stay, now.get(stay.groupKey)!) } : stay));
}

/**
 * When a group left the field of an open stay; null while it is there. Two phones without signal may each have put it
 * somewhere: it is where it went last, and came out of the other field on that day.
 */
const leftOn = (stay: GrazingStay, last: GrazingStay) => (stay.fieldId === last.fieldId ? null : last.inOn);

/** Each group's open stay by the group's key, out of a list with the newest first. */
export function whereNow(stays: readonly GrazingStay[]) {
  const now = new Map<string, GrazingStay>();
  for (const stay of stays) if (isOpenStay(stay) && !now.has(stay.groupKey)) now.set(stay.groupKey, stay);
  return now;
}

/** How many of a group are at its stay: never more than it has by now. */
export const headAt = ({ headCount }: Pick<GrazingStay, 'headCount'>, { count }: Pick<StockGroup, 'count'>) =>
  Math.min(headCount ?? count, count);

/** How the grass was when stock went in, against what was wanted. */
export type GrassFound = 'short' | 'right' | 'long';

type Move = {
  group: StockGroup;
  /** Left out when the group only comes out. */
  toFieldId?: string | null;
  on?: string | null;
  headCount?: number | null;
  grass?: GrassFound | null;
};

/** Takes a group out of wherever it is, and into a field or building where one is given. */
export const moveGroup = ({ group, toFieldId, on, headCount, grass }: Move, open?: Db) =>
  save(async (db) => {
    const day = on || todayIso();
    await takeOut(db, group, day);
    if (!toFieldId) return;
    const head = headCount ?? group.count;
    const stay = { fieldId: toFieldId, groupKey: group.key, headCount: head, inOn: day };
    await insert(db, 'grazing', { ...stay, id: id(), createdAt: nowIso() });
    const found = grass ? ` — grass ${grass === 'right' ? 'about right' : grass}` : '';
    await recordGrazed(db, toFieldId, day, head, `${head} ${group.label} went in${found}`, {
      group: group.key,
      in: true,
      grass: grass ?? null,
    });
    if (grass) await learn(db, grass);
  }, open);

/** Closes every open stay: there are two after two phones have moved the group without signal. */
async function takeOut(db: Db, group: StockGroup, day: string) {
  const current = (await storedStays(db)).filter((stay) => stay.groupKey === group.key && isOpenStay(stay));
  const ended = current.map((stay) => {
    const left = leftOn(stay, current[0]!) ?? day;
    const outOn = left > day ? day : left;
    const inOn = stay.inOn > outOn ? outOn : stay.inOn; // one that ended before it began would never let its field rest
    return { ...stay, inOn, outOn };
  });
  for (const { id: stayId, inOn, outOn } of ended) await update(db, 'grazing', stayId, { inOn, outOn });
  for (const [fieldId, stay] of new Map(ended.map((stay) => [stay.fieldId, stay]))) {
    const days = daysIn(stay, stay.outOn);
    const details = { group: group.key, out: true, days } as const;
    const note = `${group.label} came out after ${days} days`;
    await recordGrazed(db, fieldId, stay.outOn, headAt(stay, group) || null, note, details);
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
  db: Db,
  fieldId: string,
  happenedOn: string,
  amount: number | null,
  note: string,
  details: FieldEventDetails,
) =>
  addFieldEvent(
    { fieldId, kind: 'grazed', happenedOn, amount, amountUnit: 'head', details: JSON.stringify(details), note },
    db,
  );

/** How much longer or shorter than usual this farm's grass rests, as learnt from what stock found. */
export const grassFactor = async (open?: Db) => (await metaOrNone('grassFactor', open)) || 1;

const WEIGHT = { short: 1.1, right: 1, long: 0.92 };

async function learn(db: Db, grass: GrassFound) {
  const factor = (await grassFactor(db)) * (0.7 + 0.3 * WEIGHT[grass]);
  await setMeta('grassFactor', Math.round(Math.min(1.6, Math.max(0.7, factor)) * 100) / 100, db);
}
