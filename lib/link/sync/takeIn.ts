import { isObject } from '@/lib/base/json';
import { breath, SLICE } from '@/lib/link/slices';
import { isPhotoReplaced } from '@/lib/link/waiting/photos';
import { select, write, type Db } from '@/lib/store/db';
import { applyBreedingFromPull } from '@/lib/store/herd/breeding';
import type { AnimalEvent } from '@/lib/store/herd/events';
import { oweWhatStands } from '@/lib/store/herd/takeBack';
import { settle } from '@/lib/store/herd/whereabouts';
import { nowIso } from '@/lib/store/ids';
import { applyCropInputsFromPull } from '@/lib/store/land/cropInputs';
import { applyFieldTablesFromPull } from '@/lib/store/land/fieldEvents';
import { leaveNames } from '@/lib/store/land/fields';
import { meta, setMeta } from '@/lib/store/meta';
import { applyMilkFromPull, settleMilkMoney } from '@/lib/store/money/milk';
import { fitting, takeRows } from '@/lib/store/pulled';
import { SYNCED, TABLES, type Synced } from '@/lib/store/schema';
import { applyNotesFromPull } from '@/lib/store/talk/notebook';
import { takeFarmIds } from './farmIds';
import type { PullPayload } from './farmRecords';
import { asText, columnsOf, madeApart, meet, merge, sameRow, type AnyRow, type Copy } from './merge';
import { stillWanted } from './turns';

/**
 * Writes the farm's rows as the service host holds them over the phone's own, but for what changed here since `was` was
 * read. New rows may be many and go in by slices; all else is one transaction with the pull's number, which tells the
 * service host at the next push what this phone's changes were made on.
 *
 * Without `was` the phone is new on the farm and has sent nothing yet: only what both have is settled. The rest comes once
 * this phone's records have gone up.
 */
export async function takeIn(data: PullPayload, was: Copy | null, number: number | undefined, signal: AbortSignal) {
  stillWanted(signal);
  await takeFarmIds(data, was);
  const changed: { table: Synced; rows: AnyRow[] }[] = [];
  /** This phone's animals of which others tell that they moved, died or are somewhere else, or that they didn't. */
  const moved = new Set<string>();
  /** What nobody tells of them any more: it was taken back, or is another's, which had the same tag at first. */
  const untold: Move[] = [];
  for (const table of SYNCED) {
    const pulled = data[table] as AnyRow[] | undefined;
    if (!Array.isArray(pulled)) continue;
    const had = was?.get(table) ?? new Map<string, string>();
    const read = reader(table, pulled, number !== undefined);
    const others: AnyRow[] = [];
    for (let i = 0; i < pulled.length; i += SLICE) {
      const fresh: AnyRow[] = [];
      for (const row of pulled.slice(i, i + SLICE)) {
        if (typeof row?.id !== 'string') continue;
        const text = had.get(row.id);
        if (text === asText(table, row)) continue; // most are, and there are many
        const mine = text && (JSON.parse(text) as AnyRow);
        const theirs = read(row, mine || undefined);
        const about = table === 'animals' ? mine && theirs.status !== mine.status && row.id : goneBy(theirs);
        if (typeof about === 'string' && was?.get('animals')?.has(about)) moved.add(about);
        if (mine && goneBy(mine) !== goneBy(theirs)) untold.push(mine as Move);
        if (!mine) fresh.push(theirs);
        else if (!sameRow(table, mine, theirs)) others.push(theirs);
      }
      stillWanted(signal);
      if (fresh.length) others.push(...(await write((db) => addNew(db, table, fresh, !!was))));
      else if (i) await breath();
    }
    if (others.length) changed.push({ table, rows: others });
  }

  const gone = idsByTable(data.tombstones, was);
  if (!changed.length && !gone.size && number === undefined) return;
  stillWanted(signal);
  await write(async (db) => {
    const taken = await meta('pullTaken', db);
    // Before a phone's first look at the farm, nothing here came from there: not even what bears the same moment, as on a
    // phone that was set up from a copy of the farm's first one.
    const isFirstLook = !was && number !== undefined && taken === null;
    // A run that was cut off looks once more: what it settled now, a host that numbers its pulls would take for older than
    // its own. Any other believes whatever comes.
    const settles = was || taken === null || number === undefined;
    for (const { table, rows } of settles ? changed : [])
      for (let i = 0; i < rows.length; i += SLICE)
        await mergeRows(db, table, rows.slice(i, i + SLICE), was?.get(table), isFirstLook);
    const withdrawn = await select<Move>(
      db,
      'SELECT type, animalId FROM events WHERE id IN (SELECT value FROM json_each(?))',
      JSON.stringify(gone.get('events') ?? []),
    );
    untold.push(...withdrawn.filter(goneBy));
    await leaveNames(gone.get('fields') ?? [], db);
    for (const [table, ids] of gone)
      await db.run(`DELETE FROM ${table} WHERE id IN (SELECT value FROM json_each(?))`, JSON.stringify(ids));
    await oweWhatStands(db);
    for (const { animalId } of untold) moved.add(String(animalId));
    if (await settle([...moved], db, untold)) db.changed();
    await settleMilkMoney(db);
    if (number !== undefined && (was || taken === null)) await setMeta('pullTaken', number, db);
  });
}

type Move = Pick<AnimalEvent, 'type' | 'animalId'>;

/** The animal that an event tells to have moved or died. */
const goneBy = ({ type, animalId }: AnyRow) => /^(death|movement)/.test(String(type)) && animalId;

/** Rows that this phone didn't have, unless one was deleted here meanwhile. Gives those that were made here, too. */
async function addNew(db: Db, table: Synced, rows: AnyRow[], adds: boolean) {
  const ids = JSON.stringify(rows.map((row) => row.id));
  const known = await db.all<{ id: string; isHere: number }>(
    `SELECT id, 1 AS isHere FROM ${table} WHERE id IN (SELECT value FROM json_each(?1))
     UNION ALL SELECT id, 0 FROM pending_deletes WHERE tbl = '${table}' AND id IN (SELECT value FROM json_each(?1))`,
    ids,
  );
  const skip = new Map(known.map((row) => [row.id, row.isHere]));
  if (adds) await store(db, table, skip.size ? rows.filter((row) => !skip.has(String(row.id))) : rows);
  return skip.size ? rows.filter((row) => skip.get(String(row.id))) : [];
}

async function mergeRows(
  db: Db,
  table: Synced,
  rows: AnyRow[],
  was: Map<string, string> | undefined,
  isFirstLook: boolean,
) {
  const now = await select<AnyRow>(
    db,
    `SELECT * FROM ${table} WHERE id IN (SELECT value FROM json_each(?))`,
    JSON.stringify(rows.map((row) => row.id)),
  );
  const mine = new Map(now.map((row) => [row.id, row]));
  const merged = rows.flatMap((theirs) => {
    const here = mine.get(theirs.id!);
    if (!here) return []; // deleted here meanwhile, and so it stays
    const text = was?.get(String(theirs.id));
    const before = text ? (JSON.parse(text) as AnyRow) : here;
    const isApart = isFirstLook || madeApart(before, theirs);
    if (!text && !isApart) return []; // it came from the farm before this run was cut off: what changed here since goes up
    const farms = isApart ? meet(table, before, theirs) : theirs;
    const next = merge(table, before, here, farms);
    if (was && isApart && !sameRow(table, farms, theirs)) db.changed(); // the farm is to have what it lacked
    if (table === 'bills' && isPhotoReplaced(next, before.docPath!)) next.photoUri = null;
    return sameRow(table, next, here) ? [] : [next];
  });
  await store(db, table, merged);
}

/** Some kinds of record look at their rows themselves before they take them in. */
const OWN_WAY: { [T in Synced]?: (data: object, open: Db) => Promise<unknown> } = {
  fields: applyFieldTablesFromPull,
  field_events: applyFieldTablesFromPull,
  grazing: applyFieldTablesFromPull,
  field_jobs: applyFieldTablesFromPull,
  breeding: applyBreedingFromPull,
  milk: applyMilkFromPull,
  crop_inputs: applyCropInputsFromPull,
  tovo_notes: applyNotesFromPull,
};

async function store(db: Db, table: Synced, rows: AnyRow[]) {
  if (!rows.length) return;
  await (OWN_WAY[table] ? OWN_WAY[table]({ [table]: rows }, db) : takeRows(table, rows, db));
}

/** The rows deleted elsewhere that this phone still has, by the tables that the farm's phones share. */
function idsByTable(refs: PullPayload['tombstones'], was: Copy | null) {
  const gone = new Map<Synced, string[]>();
  for (const ref of Array.isArray(refs) ? (refs as ({ table: Synced; id: string } | null)[]) : []) {
    if (!ref || !was?.get(ref.table)?.has(ref.id)) continue;
    const { table, id } = ref;
    const ids = gone.get(table);
    if (ids) ids.push(id);
    else gone.set(table, [id]);
  }
  return gone;
}

/** Columns whose value on this phone stays where the service host has none. */
const KEPT: { [T in Synced]?: string[] } = {
  animals: ['purchasePrice'],
  treatments: [
    'administeredBy',
    'reason',
    'withdrawalMilkDays',
    'withdrawalMilkEnd',
    'startedAt',
    'species',
    'headCount',
    'redoseOn',
  ],
  receipts: ['enterprise'],
  bills: ['docPath', 'vat', 'category', 'billedOn', 'enterprise', 'paidOn'],
  invoices: ['category', 'enterprise', 'vat', 'net', 'paidOn'],
  reports: ['collector', 'consignmentNo', 'collectedAt', 'passportReturnedAt'],
  job_rates: ['createdAt'],
};

/** What a column holds where nobody gave it a value. */
const BLANK: { [T in Synced]?: AnyRow } = {
  bills: { paid: 0, confirmed: 1 },
  invoices: { paid: 0 },
  shifts: { approved: 1 },
  flock: { headCount: 0 },
  medicine_flags: { antibiotic: 0 },
  job_rates: { description: '', rate: 0, unit: 'each' },
};

/**
 * Reads pulled rows into whole ones. A column that the service host doesn't know stays as this phone has it. An empty
 * one means emptied, but from a host that gives its pulls no number some columns stay: it may not know them either.
 */
function reader(table: Synced, pulled: AnyRow[], numbered: boolean) {
  const columns = columnsOf(table);
  const types: Record<string, string> = TABLES[table];
  const unseen = new Set(columns);
  for (const row of pulled) {
    for (const column of unseen) if (isObject(row) && column in row) unseen.delete(column);
    if (!unseen.size) break;
  }
  unseen.add('photoUri'); // a file on this phone, whatever others send
  const kept = new Set(numbered ? [] : KEPT[table]);
  const blank = table === 'job_rates' ? { ...BLANK[table], createdAt: nowIso() } : BLANK[table];
  const canBePaid = table === 'bills' || table === 'invoices';
  return (row: AnyRow, mine: AnyRow | undefined) => {
    const theirs: AnyRow = {};
    for (const column of columns) {
      const value = unseen.has(column) ? undefined : fitting(types[column]!, row[column]);
      const stays = value === undefined || kept.has(column);
      theirs[column] = value ?? (stays ? mine?.[column] : null) ?? blank?.[column] ?? null;
    }
    if (canBePaid && !theirs.paid) theirs.paidOn = null;
    return theirs;
  };
}
