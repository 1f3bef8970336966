import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { isObject } from '@/lib/base/json';
import { isWholeTag } from '@/lib/base/tags';
import { select, write, type Db } from '@/lib/store/db';
import { TAKEN_BACK } from '@/lib/store/herd/reportIds';
import { id } from '@/lib/store/ids';
import { isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { parseGeometry } from '@/lib/store/land/outlines';
import { landFinder } from '@/lib/store/land/sameLand';
import { giveNewIds } from '@/lib/store/newIds';
import { wholeRows } from '@/lib/store/pulled';
import { insertIfNew, update } from '@/lib/store/rows';
import type { Row, Synced } from '@/lib/store/schema';
import type { PullPayload } from './farmRecords';
import { madeApart, type AnyRow, type Copy } from './merge';

/**
 * Two phones may write down one animal or field before they know of each other. What this one has then takes the farm's id,
 * and so meets the farm's copy when the rows are settled (`meet` in merge.ts).
 */

type Animal = Row<'animals'>;
type Ids = Map<string, string>;

/** Most of the farm's rows are this phone's too, and there are many: few of their texts are read. */
const isApart = (mine: string, farms: { createdAt?: unknown }) =>
  !!farms.createdAt && !mine.includes(JSON.stringify(farms.createdAt)) && madeApart(JSON.parse(mine), farms as AnyRow);

/**
 * Gives this phone's animals and fields the ids that the farm has them by. `was` is what this phone sent before the farm's
 * rows came, or null where it is new on the farm and has sent nothing: what went up under its id keeps it. But of two
 * calves under one id, as when a tag was typed wrongly, this phone's gets another; `was` then no longer has it.
 */
export async function takeFarmIds(data: PullPayload, was: Copy | null) {
  const rows = <T extends Synced>(table: T) => (Array.isArray(data[table]) ? data[table] : []) as Partial<Row<T>>[];
  const sent = (table: Synced, rowId: string) => was?.get(table)?.get(rowId);
  /** Rows that this phone doesn't have from the farm. */
  const unknown = <T extends Synced>(table: T) => {
    const fresh = rows(table).filter((row) => {
      const mine = isObject(row) && sent(table, String(row.id));
      return !mine || isApart(mine, row);
    });
    return wholeRows(table, fresh);
  };
  const [animals, reports, fields] = [unknown('animals'), unknown('reports'), unknown('fields')];
  const gone = (Array.isArray(data.tombstones) ? data.tombstones : []).flatMap((ref) =>
    ref?.table === 'animals' && !sent('animals', ref.id) ? ref.id : [],
  );
  if (!animals.length && !reports.length && !fields.length && !gone.length) return;

  const keeps = (table: Synced, rowId: string) => {
    const mine = sent(table, rowId);
    if (!mine) return false; // most, and there are many rows to look through
    const farms = rows(table).find((row) => row?.id === rowId);
    return !farms || !isApart(mine, farms);
  };
  await write(async (db) => {
    const isSent = (table: Synced) => (rowId: string) => !!sent(table, rowId);
    const bornThere = () => rows('events').flatMap((event) => (event?.type === 'birth' ? event.animalId! : []));
    const cattle = await idsOfAnimals(db, animals, gone, isSent('animals'), bornThere);
    const stays = (table: Synced, rowId: string) => table !== 'reports' && keeps(table, rowId);
    const renamed = cattle.size ? await giveNewIds(db, 'animals', cattle, stays) : [];
    for (const { table, id: had } of renamed)
      if (keeps(table, had)) await takeBackReport(db, sent(table, had)!);
      else was?.get(table)?.delete(had);
    for (const had of cattle.keys()) if (was?.get('animals')?.delete(had)) db.changed(); // it goes up anew
    await joinDeaths(db, reports, isSent('reports'));
    const land = await idsOfFields(db, fields, isSent('fields'));
    if (land.size) await giveNewIds(db, 'fields', land, keeps);
  });
}

/** The new ids of this phone's animals that the farm has under others, or that have one of another animal's. */
async function idsOfAnimals(
  db: Db,
  farms: readonly Animal[],
  gone: readonly string[],
  isSent: (id: string) => boolean,
  bornThere: () => readonly string[],
) {
  const ids: Ids = new Map();
  const farmsById = new Map(farms.map((animal) => [animal.id, animal]));
  const farmsByTag = groupBy(
    farms.filter((animal) => isWholeTag(animal.tag) && !isSent(animal.id)),
    ({ tag }) => tagKey(tag),
  );
  const here = await select<Animal & { bornHere: number }>(
    db,
    `SELECT *, EXISTS (SELECT 1 FROM events WHERE animalId = animals.id AND +type = 'birth') AS bornHere FROM animals
     WHERE id IN (SELECT value FROM json_each(?)) OR ${tagKeyOf('tag')} IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...farmsById.keys(), ...gone]),
    JSON.stringify([...farmsByTag.keys()]),
  );

  let births: ReadonlySet<string> | undefined;
  /** One that was born here under another tag, or on another day, is another animal; lists may differ in either. */
  const isOther = (mine: Animal & { bornHere: number }, theirs: Animal) => {
    if (!madeApart(mine, theirs)) return false;
    const hasOtherTag = isWholeTag(mine.tag) && isWholeTag(theirs.tag) && tagKey(mine.tag) !== tagKey(theirs.tag);
    const hasOtherDay = isDay(mine.dob) && isDay(theirs.dob) && mine.dob !== theirs.dob;
    if (!hasOtherTag && !hasOtherDay) return false;
    births ??= new Set(bornThere());
    return !!mine.bornHere || births.has(theirs.id);
  };
  /** The surest come first: what came from the farm, what has the farm's id and tag, then its tag, then its id. */
  const doubt = (mine: Animal) => {
    const theirs = farmsById.get(mine.id);
    if (theirs && !madeApart(mine, theirs)) return 0;
    if (theirs && tagKey(theirs.tag) === tagKey(mine.tag)) return 1;
    return farmsByTag.has(tagKey(mine.tag)) ? 2 : 3;
  };
  const taken = new Set<string>();
  for (const mine of here.sort((one, other) => doubt(one) - doubt(other))) {
    const sameId = farmsById.get(mine.id);
    if (isSent(mine.id) && !sameId) continue;
    const sameTag = isSent(mine.id) ? [] : (farmsByTag.get(tagKey(mine.tag)) ?? []);
    const both = doubt(mine) < 2 ? [sameId, ...sameTag] : [...sameTag, sameId];
    const same = both.find((theirs) => theirs && !taken.has(theirs.id) && !isOther(mine, theirs));
    if (same) taken.add(same.id);
    if (same ? same.id !== mine.id : sameId || gone.includes(mine.id))
      ids.set(mine.id, same?.id ?? (await idBeside(mine, db)));
  }
  return ids;
}

/** What went up of this phone's calf under the id of the farm's was never true of that one, whose own is still owed. */
const takeBackReport = (db: Db, sent: string) =>
  insertIfNew(db, 'reports', { ...(JSON.parse(sent) as Row<'reports'>), kind: TAKEN_BACK, reportedAt: todayIso() });

/** An id for an animal whose own is another's: the same on all phones that have both. */
async function idBeside({ tag, dob }: Animal, db: Db) {
  const next = `tag-${tagKey(tag)}-${dob}`;
  const [known] = await select(db, 'SELECT 1 FROM animals WHERE id = ?', next);
  return known || !isDay(dob) || !isWholeTag(tag) ? id() : next;
}

/**
 * An animal dies once. Where this phone has its death on another day than the farm, the farm's day stands, and what was
 * reported is.
 */
async function joinDeaths(db: Db, farms: readonly Row<'reports'>[], isSent: (id: string) => boolean) {
  const deaths = new Map(farms.filter(({ kind }) => kind === 'death').map((report) => [report.animalId, report]));
  const here = await select<Row<'reports'>>(
    db,
    `SELECT * FROM reports WHERE kind = 'death' AND animalId IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...deaths.keys()]),
  );
  for (const { id: mine, animalId, happenedAt: day } of here) {
    const death = deaths.get(animalId);
    if (!death) continue;
    const { happenedAt } = death;
    if (mine !== death.id) {
      const [known] = await db.all('SELECT 1 FROM reports WHERE id = ?', death.id); // it may be one that was taken back
      if (isSent(mine) || known) continue;
      await update(db, 'reports', mine, { id: death.id, happenedAt });
      deaths.delete(animalId); // a second one here stays its own
    }
    if (happenedAt === day) continue;
    await db.run(
      `UPDATE events SET happenedAt = ? WHERE animalId = ? AND type = 'death' AND happenedAt = ?`,
      happenedAt,
      animalId,
      day,
    );
    db.changed();
  }
}

/** The new ids of this phone's fields that the farm has: with the same parcel reference, which two may share, and place. */
async function idsOfFields(db: Db, farms: readonly Row<'fields'>[], isSent: (id: string) => boolean) {
  const ids: Ids = new Map();
  const parcels = farms.filter(isParcel);
  const here = await select<FieldRecord>(
    db,
    'SELECT * FROM fields WHERE parcelRef IN (SELECT value FROM json_each(?))',
    JSON.stringify(parcels.map(({ parcelRef }) => parcelRef)),
  );
  if (!here.length) return ids;
  const fieldsOn = landFinder(parcels);
  const taken = new Set(here.map((field) => field.id));
  for (const mine of here.filter(isParcel)) {
    const outline = parseGeometry(mine);
    if (!outline || isSent(mine.id) || farms.some((field) => field.id === mine.id)) continue;
    const same = fieldsOn(outline).find((field) => field.parcelRef === mine.parcelRef && !taken.has(field.id));
    if (!same) continue;
    taken.add(same.id);
    ids.set(mine.id, same.id);
  }
  return ids;
}

const isParcel = (field: Row<'fields'>) => !!field.parcelRef && !isBuilding(field as FieldRecord);
