import { inGroups } from '@/lib/base/groupBy';
import { readObject } from '@/lib/base/json';
import { save, select, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { takeRows } from '@/lib/store/pulled';
import { forgetRow, replace } from '@/lib/store/rows';
import { TABLES, type Row } from '@/lib/store/schema';

/** What is recorded of a field or building. */
export const EVENT_LABEL = {
  grazed: 'Grazed',
  cut: 'Cut',
  slurry: 'Slurry',
  muck: 'Muck',
  fertiliser: 'Fertiliser',
  spray: 'Sprayed',
  lime: 'Lime',
  sown: 'Sown / drilled',
  harvest: 'Harvested',
  soil_test: 'Soil test',
  topped: 'Topped',
  reseeded: 'Reseeded',
  hedge: 'Hedge cut',
  job: 'Contractor job',
  planned: 'Planned crop',
  note: 'Note',
} as const;
export type FieldEventKind = keyof typeof EVENT_LABEL;

export type FieldEvent = Row<'field_events', { kind: FieldEventKind }>;

/** What `details` holds as JSON, by the kind of record. */
export type FieldEventDetails = {
  /** What its field was called, once that is deleted. */
  field?: string;
  /** Soil test. */
  ph?: number | null;
  p?: string | null;
  k?: string | null;
  mg?: string | null;
  /** Spray and fertiliser. */
  rate?: string | null;
  water?: string | null;
  operator?: string | null;
  reason?: string | null;
  weather?: object | null;
  /** A stock group's move in or out, with the days it stayed or the grass it found. */
  group?: string;
  in?: true;
  out?: true;
  days?: number;
  grass?: string | null;
  /** A contractor's finished job. */
  jobId?: string;
  by?: string | null;
};

/** How a spraying or spreading was done. Details come from other phones too: what is no text is left out. */
export function detailWords({ details }: Pick<FieldEvent, 'details'>) {
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const { rate, water, operator, reason } = readObject<FieldEventDetails>(details);
  return { rate: text(rate), water: text(water), operator: text(operator), reason: text(reason) };
}

/** 3 tonnes */
export const amountText = ({ amount, amountUnit }: Pick<FieldEvent, 'amount' | 'amountUnit'>) =>
  amount === null ? '' : `${amount} ${amountUnit ?? ''}`.trim();

type NewFieldEvent = Pick<FieldEvent, 'fieldId' | 'kind' | 'happenedOn'> & Partial<FieldEvent>;

/** Records what was done on a field. One given with the id of another takes its place. */
export const addFieldEvent = ({ id: eventId = id(), ...given }: NewFieldEvent, open?: Db) =>
  save(async (db) => {
    const empty = { crop: null, product: null, rate: null, unit: null, amount: null, amountUnit: null };
    const event: FieldEvent = { ...empty, details: null, note: null, ...given, id: eventId, createdAt: nowIso() };
    await replace(db, 'field_events', event);
    return event;
  }, open);

/** The records of a field, or of all of them: the latest first. */
export function listFieldEvents(fieldId?: string | null, open?: Db) {
  const latestFirst = 'ORDER BY happenedOn DESC, createdAt DESC';
  return fieldId
    ? select<FieldEvent>(open, `SELECT * FROM field_events WHERE fieldId = ? ${latestFirst}`, fieldId)
    : select<FieldEvent>(open, `SELECT * FROM field_events ${latestFirst}`);
}

/** When grass was cut, and where, whoever recorded it. */
export const listCuts = (open?: Db) =>
  select<Pick<FieldEvent, 'fieldId' | 'happenedOn'>>(
    open,
    `SELECT fieldId, happenedOn FROM field_events WHERE kind = 'cut'`,
  );

/** A field's own records, out of all the farm's. */
export const eventsOf = inGroups((event: FieldEvent) => event.fieldId);

export const deleteFieldEvent = (eventId: string, open?: Db) =>
  save((db) => forgetRow('field_events', eventId, db), open);

const LAND_TABLES = ['fields', 'field_events', 'grazing', 'field_jobs'] as const;
type LandTable = (typeof LAND_TABLES)[number];

/** The land tables that travel between the farm's phones, each with its columns. */
export const FIELD_SYNC = Object.fromEntries(LAND_TABLES.map((table) => [table, Object.keys(TABLES[table])])) as Record<
  LandTable,
  string[]
>;

/** Every row of the land tables. A failed read is an error: an empty table would undo the other phones' edits. */
export async function fieldTablesForPush(open?: Db) {
  const read = async (table: LandTable) => [table, await select(open, `SELECT * FROM ${table}`)];
  return Object.fromEntries(await Promise.all(LAND_TABLES.map(read))) as { [T in LandTable]: Row<T>[] };
}

/** Writes the land rows that came from the service host over the phone's own, in silence. */
export const applyFieldTablesFromPull = (data: { [T in LandTable]?: unknown }, open?: Db) =>
  write(async (db) => {
    for (const table of LAND_TABLES) await takeRows(table, data[table], db);
  }, open);
