import { save, select, selectOne, write, type Db } from '@/lib/store/db';
import { idWith, nowIso } from '@/lib/store/ids';
import { takeRows } from '@/lib/store/pulled';
import { forgetRow, insert, update } from '@/lib/store/rows';
import { TABLES, type Row } from '@/lib/store/schema';

export const INPUT_KINDS = [
  { key: 'seed', label: 'Seed', one: 'seed' },
  { key: 'fertiliser', label: 'Fertiliser', one: 'fertiliser' },
  { key: 'spray', label: 'Spray', one: 'spray' },
] as const;

export type CropInputKind = (typeof INPUT_KINDS)[number]['key'];
export type CropInputSource = 'hand' | 'bill' | 'receipt';
export type CropInputRecord = Row<'crop_inputs', { kind: CropInputKind }>;

export const CROP_INPUT_COLS = Object.keys(TABLES.crop_inputs) as (keyof CropInputRecord)[];

type Details = Partial<
  Pick<CropInputRecord, 'quantity' | 'batch' | 'crop' | 'variety' | 'treatment' | 'analysis' | 'mapp' | 'actives'>
>;
type Origin = { purchasedAt: string; supplier?: string | null; billId?: string | null; receiptId?: string | null };
type CropInput = Details &
  Origin & { kind: CropInputKind; product: string; source?: CropInputSource | null; note?: string | null };

/** A line as it was read off a bill or receipt: whether it is a crop input at all is still open. */
type ReadInput = Details & { kind?: string | null; product?: string | null };

const isKind = (kind: unknown): kind is CropInputKind => INPUT_KINDS.some(({ key }) => key === kind);

const clean = (value: unknown) => String(value ?? '').trim() || null;

/** The digits of a spray's MAPP number. */
export const tidyMapp = (text?: string | null) => String(text ?? '').replace(/\D/g, '') || null;

/** What is stored of an input: each kind keeps only the details that belong to it. */
const tidy = (input: CropInput) => {
  const { kind } = input;
  const only = (owner: CropInputKind, value: unknown) => (kind === owner ? clean(value) : null);
  return {
    kind,
    product: input.product.trim(),
    purchasedAt: input.purchasedAt,
    quantity: clean(input.quantity),
    batch: clean(input.batch)?.toUpperCase() ?? null,
    supplier: clean(input.supplier),
    crop: only('seed', input.crop),
    variety: only('seed', input.variety),
    treatment: only('seed', input.treatment),
    analysis: only('fertiliser', input.analysis),
    mapp: only('spray', tidyMapp(input.mapp)),
    actives: only('spray', input.actives),
  };
};

/** Records a seed, fertiliser or spray bought; gives its id. */
export const addCropInput = (input: CropInput, open?: Db) =>
  save(async (db) => {
    const inputId = idWith('ci');
    const { billId, receiptId, source } = input;
    const origin = { billId, receiptId, source, note: clean(input.note) };
    await insert(db, 'crop_inputs', { ...tidy(input), ...origin, id: inputId, confirmed: 1, createdAt: nowIso() });
    return inputId;
  }, open);

/** Corrects an input's details, and with that confirms one read from an e-mail. */
export const updateCropInput = (inputId: string, input: CropInput, open?: Db) =>
  save((db) => update(db, 'crop_inputs', inputId, { ...tidy(input), confirmed: 1 }), open);

export const deleteCropInput = (inputId: string, open?: Db) =>
  save((db) => forgetRow('crop_inputs', inputId, db), open);

/** Records the crop inputs among the lines read off one bill or receipt. */
export const addInputsFrom = (lines: ReadInput[], origin: Origin & { source: 'bill' | 'receipt' }, open?: Db) =>
  write(async (db) => {
    for (const { kind, product, ...details } of lines)
      if (isKind(kind) && clean(product))
        await addCropInput({ ...details, ...origin, kind, product: String(product), note: null }, db);
  }, open);

export const getCropInput = async (inputId: string, open?: Db) =>
  (await selectOne<CropInputRecord>(open, 'SELECT * FROM crop_inputs WHERE id = ?', inputId)) ?? null;

/** The confirmed inputs, of one kind or of all, those last bought first. */
export const cropInputs = (kind?: CropInputKind, open?: Db) =>
  select<CropInputRecord>(
    open,
    `SELECT * FROM crop_inputs WHERE confirmed IS NOT 0 AND kind = COALESCE(?, kind)
     ORDER BY purchasedAt DESC, createdAt DESC`,
    kind ?? null,
  );

/** Every input read off a bill, confirmed or not, in the order written. */
export const inputsForBill = (billId: string, open?: Db) =>
  select<CropInputRecord>(open, 'SELECT * FROM crop_inputs WHERE billId = ? ORDER BY createdAt', billId);

/** How many inputs read from e-mails wait for the farmer, by kind. */
export async function inputsWaiting(open?: Db): Promise<Record<CropInputKind, number>> {
  const sql = 'SELECT kind, COUNT(*) AS count FROM crop_inputs WHERE confirmed = 0 GROUP BY kind';
  const waiting = { seed: 0, fertiliser: 0, spray: 0 };
  for (const { kind, count } of await select<{ kind: string; count: number }>(open, sql))
    if (isKind(kind)) waiting[kind] = count;
  return waiting;
}

/** Confirms the inputs read off a bill that wait. Gives no notice. */
export const confirmBillInputs = (billId: string, open?: Db) =>
  write((db) => db.run('UPDATE crop_inputs SET confirmed = 1 WHERE billId = ? AND confirmed = 0', billId), open);

/** Forgets the inputs read off a bill that nobody has confirmed. Gives no notice. */
export const forgetBillInputs = (billId: string, open?: Db) =>
  write(async (db) => {
    const sql = 'SELECT id FROM crop_inputs WHERE billId = ? AND confirmed = 0';
    for (const { id } of await select<{ id: string }>(db, sql, billId)) await forgetRow('crop_inputs', id, db);
  }, open);

type Lined = 'quantity' | 'batch' | 'variety' | 'treatment' | 'analysis' | 'mapp';

/** An input's details on one line, naming what an inspection would miss. */
export function inputLine(input: { kind?: string } & Partial<Pick<CropInputRecord, Lined>>) {
  const { kind, quantity, batch, variety, treatment, analysis, mapp } = input;
  const batchText = batch && `batch ${batch}`;
  const parts =
    kind === 'seed'
      ? [variety, batch ? `lot ${batch}` : 'no lot number on it', treatment]
      : kind === 'fertiliser'
        ? [analysis || 'no analysis on it', batchText]
        : [mapp ? `MAPP ${mapp}` : 'no MAPP number on it', batchText];
  return [...parts, quantity].filter(Boolean).join(' · ');
}

export const cropInputsForPush = async (open?: Db) => ({
  crop_inputs: await select<CropInputRecord>(open, 'SELECT * FROM crop_inputs'),
});

/** Takes in the service host's rows; one without a day bought has it from when it was written. */
export async function applyCropInputsFromPull(data: { crop_inputs?: unknown }, open?: Db) {
  if (!Array.isArray(data.crop_inputs)) return;
  const rows = (data.crop_inputs as (Partial<CropInputRecord> | null)[])
    .filter((row) => row?.id && row.kind && row.product)
    .map((row) => ({
      ...row,
      purchasedAt: row?.purchasedAt || row?.createdAt || '',
      createdAt: row?.createdAt || nowIso(),
    }));
  await takeRows('crop_inputs', rows, open);
}
