import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { insert, insertIfNew, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import { isEach, parseDose, type DoseTotals } from './doses';

export type MedicinePurchaseRecord = Row<'medicine_purchases'>;
export type MedicineDisposalRecord = Row<'medicine_disposals'>;
export type MedicineFlagRecord = Row<'medicine_flags'>;

type New<Record, Needed extends keyof Record> = Pick<Record, Needed> & Partial<Omit<Record, 'id' | 'createdAt'>>;

export const addMedicinePurchase = (bought: New<MedicinePurchaseRecord, 'product' | 'purchasedAt'>, open?: Db) =>
  save(async (db) => {
    await insert(db, 'medicine_purchases', { ...bought, id: id(), createdAt: nowIso() });
  }, open);

export const addMedicineDisposal = (gone: New<MedicineDisposalRecord, 'product' | 'disposedAt'>, open?: Db) =>
  save(async (db) => {
    await insert(db, 'medicine_disposals', { ...gone, id: id(), createdAt: nowIso() });
  }, open);

export const medicinePurchases = (open?: Db) =>
  select<MedicinePurchaseRecord>(open, 'SELECT * FROM medicine_purchases ORDER BY purchasedAt DESC, createdAt DESC');

export const medicineDisposals = (open?: Db) =>
  select<MedicineDisposalRecord>(open, 'SELECT * FROM medicine_disposals ORDER BY disposedAt DESC, createdAt DESC');

/** What tells products apart, however they were typed. */
export const productKey = (product?: string | null) => (product ?? '').trim().toLowerCase().replace(/\s+/g, ' ');

/** Marks a product as an antibiotic or not. */
export const setAntibiotic = (product: string, isAntibiotic: boolean, open?: Db) =>
  save(async (db) => {
    const key = productKey(product);
    const mark = { product: product.trim(), antibiotic: Number(isAntibiotic) };
    const added = await insertIfNew(db, 'medicine_flags', { ...mark, id: key, createdAt: nowIso() });
    if (!added) await update(db, 'medicine_flags', key, mark);
  }, open);

/** Whether each marked product is an antibiotic, by its key. */
export async function antibioticFlags(open?: Db) {
  const flags = await select<MedicineFlagRecord>(open, 'SELECT id, antibiotic FROM medicine_flags');
  return new Map(flags.map(({ id: key, antibiotic }) => [key, !!antibiotic]));
}

export type MedicineUse = {
  key: string;
  product: string;
  treatments: number;
  totals: DoseTotals;
  /** How many of the doses named no amount. */
  uncounted: number;
  /** Null for a product that was never marked. */
  antibiotic: boolean | null;
};

/** What was used from one day to another, both included: the most used product first. */
export async function collateMedicines(from: string, to: string, open?: Db): Promise<MedicineUse[]> {
  const given = await select<{ product: string; dose: string | null; count: number; heads: number }>(
    open,
    `SELECT product, dose, COUNT(*) AS count, SUM(IFNULL(headCount, 1)) AS heads FROM treatments WHERE treatedAt >= ? AND treatedAt < ? || '~'
     GROUP BY product, dose ORDER BY MIN(rowid)`, // "~" comes after any time of day that may follow the day
    from,
    to,
  );
  const flags = await antibioticFlags(open);
  const uses = new Map<string, MedicineUse>();
  for (const { product, dose, count, heads } of given) {
    const key = productKey(product);
    if (!key) continue;
    let use = uses.get(key);
    if (!use) {
      const antibiotic = flags.get(key) ?? null;
      uses.set(
        key,
        (use = { key, product: product.trim(), treatments: 0, totals: new Map(), uncounted: 0, antibiotic }),
      );
    }
    use.treatments += count;
    const read = parseDose(dose);
    const times = isEach(dose) ? heads : count;
    if (read) use.totals.set(read.unit, (use.totals.get(read.unit) ?? 0) + read.quantity * times);
    else use.uncounted += count;
  }
  return [...uses.values()].sort((a, b) => b.treatments - a.treatments || a.product.localeCompare(b.product));
}
