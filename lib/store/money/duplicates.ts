import { select, write, type Db } from '@/lib/store/db';
import { meta, metaOrNone, setMeta } from '@/lib/store/meta';
import type { ReceiptRecord } from './receipts';
import { supplierKey } from './suppliers';

/** Receipts that look like one purchase entered more than once, the oldest first; named after the first of them. */
export type DuplicateGroup = {
  key: string;
  supplier: string;
  total: number;
  date: string;
  receipts: ReceiptRecord[];
};

/** What is remembered of a group that the farmer said is none. */
const markOf = ({ key, total, date }: Pick<DuplicateGroup, 'key' | 'total' | 'date'>) => `${key}|${total}|${date}`;

/** Groups of receipts of one day, total and supplier, the dearest first. */
export async function duplicateReceipts(open?: Db): Promise<DuplicateGroup[]> {
  // Only receipts that share their day and total with another are read at all. Each day's are sorted by total for it: to
  // look for the others of every receipt takes a phone seconds.
  const receipts = await select<ReceiptRecord & { total: number }>(
    open,
    `SELECT * FROM receipts WHERE id IN (
       SELECT id FROM (
         SELECT id, total - LAG(total) OVER day AS below, LEAD(total) OVER day - total AS above
         FROM receipts WHERE total IS NOT NULL WINDOW day AS (PARTITION BY spentAt ORDER BY total))
       WHERE below <= 0.005 OR above <= 0.005)
     ORDER BY createdAt, rowid`,
  );
  const days = new Map<string, DuplicateGroup[]>();
  for (const receipt of receipts) {
    const { supplier, total, spentAt: date } = receipt;
    const key = supplierKey(supplier);
    if (!key) continue;
    const groups = days.get(date) ?? [];
    days.set(date, groups);
    const group = groups.find(
      (made) => Math.abs(made.total - total) < 0.005 && (made.key.includes(key) || key.includes(made.key)),
    );
    if (group) group.receipts.push(receipt);
    else groups.push({ key, supplier, total, date, receipts: [receipt] });
  }
  const cleared = new Set(await metaOrNone('dupsNotDups', open));
  return [...days.values()]
    .flat()
    .filter((group) => group.receipts.length > 1 && !cleared.has(markOf(group)))
    .sort((a, b) => b.total * b.receipts.length - a.total * a.receipts.length);
}

/** The farmer says that these receipts are no duplicates. Gives no notice. */
export const notDuplicates = (group: Pick<DuplicateGroup, 'key' | 'total' | 'date'>, open?: Db) =>
  write(async (db) => {
    const marks = new Set(await meta('dupsNotDups', db)).add(markOf(group));
    await setMeta('dupsNotDups', [...marks], db);
  }, open);
