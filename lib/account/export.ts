import { todayIso } from '@/lib/base/days';
import { Told } from '@/lib/device/dialogs';
import { inDocuments, writeText } from '@/lib/device/files';
import { shareFile } from '@/lib/device/share';
import { arrival } from '@/lib/store/arrival';
import { select } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import type { Table } from '@/lib/store/schema';

export const EXPORT_TABLES = [
  'animals',
  'events',
  'treatments',
  'medicine_purchases',
  'medicine_disposals',
  'medicine_flags',
  'receipts',
  'bills',
  'invoices',
  'customers',
  'job_rates',
  'shifts',
  'rota',
  'visitors',
  'machine_jobs',
  'reports',
  'money_in',
  'enterprises',
  'tb_tests',
  'flock',
  'fields',
  'field_events',
  'grazing',
  'field_jobs',
  'job_replies',
  'breeding',
  'milk',
  'tovo_notes',
  'crop_inputs',
] as const satisfies readonly Table[];

/** Settings whose keys begin like this go along; the farm's code and the phone's key never do. */
const EXPORT_SETTING_PREFIXES = [
  'farmName',
  'cph',
  'holdingAddress',
  'tradingName',
  'businessEmail',
  'businessPhone',
  'vatNumber',
  'vatScheme',
  'bank',
  'payTerms',
  'payDays',
  'finish',
  'wean',
  'store',
  'farmAssured',
  'invoiceSeq',
  'billAddress',
];

type Counts = Record<(typeof EXPORT_TABLES)[number], number>;

type Rows = Record<string, unknown>[];

/** The farm's records and settings as one text, with the number of rows from each table. */
export async function buildExport(): Promise<{ json: string; counts: Counts }> {
  // A table that can't be read fails the export, which may be the only copy left.
  const read = (table: Table) => select<Rows[number]>(undefined, `SELECT * FROM ${table}`);

  const tables: Record<string, Rows> = {};
  // Whoever knows a job's token can open its page and answer it, and a photo's place is only good on this phone.
  for (const table of EXPORT_TABLES) tables[table] = (await read(table)).map(({ photoUri, shareToken, ...row }) => row);
  const settings = (await read('meta')).filter(({ key }) =>
    EXPORT_SETTING_PREFIXES.some((prefix) => String(key).startsWith(prefix)),
  );
  const file = {
    exportedAt: nowIso(),
    app: 'Tavrel',
    format: 1,
    note: 'Dates are ISO (YYYY-MM-DD). Money is in pounds. Photographs are not included.',
    ...tables,
    settings: Object.fromEntries(settings.map(({ key, value }) => [key, value])),
  };
  const counts = Object.fromEntries(EXPORT_TABLES.map((table) => [table, tables[table]!.length])) as Counts;
  return { json: JSON.stringify(file, null, 2), counts };
}

/** Writes the export and offers it to the phone's other apps; `shared` is false where the phone has no way to do that. */
export async function exportEverything() {
  if (await arrival()) throw new Told('Your farm’s records aren’t all here yet', 'Make the file once they’re in.');
  const { json, counts } = await buildExport();
  const file = `Tavrel export ${todayIso()}.json`;
  await writeText(inDocuments(file), json);
  const shared = await shareFile(inDocuments(file), file);
  return { file, counts, shared };
}
