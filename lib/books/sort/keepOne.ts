import { dropPhoto, photoHere } from '@/lib/money/papers/paperPhoto';
import { save, select, type Db } from '@/lib/store/db';
import { productKey } from '@/lib/store/health/medicines';
import type { DuplicateGroup } from '@/lib/store/money/duplicates';
import { deleteReceipt, type ReceiptRecord } from '@/lib/store/money/receipts';
import { forgetRow, update } from '@/lib/store/rows';

/**
 * Keeps the first receipt of a group, which takes over what only its copies tell, and deletes those. Each phone must keep
 * the same one, or two that choose at once would leave none. What another has deleted meanwhile is no copy any more.
 */
export async function keepOne({ receipts }: Pick<DuplicateGroup, 'receipts'>) {
  const photosHere = await Promise.all(receipts.map(photoHere));
  const copies = await save(async (db) => {
    const ids = JSON.stringify(receipts.map(({ id }) => id));
    const there = await select<ReceiptRecord>(
      db,
      'SELECT * FROM receipts WHERE id IN (SELECT value FROM json_each(?)) ORDER BY createdAt, id',
      ids,
    );
    const [kept, ...others] = there;
    if (!kept || !others.length) return [];
    await forgetTwiceBought(kept, others, db);
    const told = <Column extends keyof ReceiptRecord>(column: Column) =>
      there.find((receipt) => receipt[column] !== null)?.[column];
    const photoUri = there.find((receipt) => receipt.photoUri && photosHere.includes(receipt.photoUri))?.photoUri;
    // A photo that is here goes up anew for the kept one: the service host may drop what it has of a deleted receipt.
    const photoUrl = kept.photoUrl ?? (photoUri ? null : told('photoUrl'));
    await update(db, 'receipts', kept.id, { photoUri, photoUrl, vat: told('vat'), note: told('note') });
    for (const { id } of others) await deleteReceipt(id, db);
    return others;
  });
  for (const { photoUri } of copies) await dropPhoto(photoUri);
}

/** A medicine, seed, fertiliser or spray that was read off a receipt into the farm's records of them. */
type Bought = { table: 'medicine_purchases' | 'crop_inputs'; id: string; product: string; batch: string | null };

/** Takes out of those records what was bought once and stands there for each copy. What one copy alone told stays. */
async function forgetTwiceBought(kept: ReceiptRecord, copies: readonly ReceiptRecord[], db: Db) {
  const once = await boughtWith(kept, db);
  for (const copy of copies) {
    const left = [...once]; // two bottles of one batch are two lines on each copy
    for (const line of await boughtWith(copy, db)) {
      const there = left.findIndex((other) => isSame(other, line));
      if (there < 0) once.push(line);
      else {
        left.splice(there, 1);
        await forgetRow(line.table, line.id, db);
      }
    }
  }
}

const isSame = (one: Bought, other: Bought) =>
  one.table === other.table && productKey(one.product) === productKey(other.product) && one.batch === other.batch;

/** A medicine doesn't name its receipt, but was written down with it: within seconds, and before the next copy. */
const boughtWith = ({ id, supplier, spentAt }: ReceiptRecord, db: Db) =>
  select<Bought>(
    db,
    `SELECT 'crop_inputs' AS 'table', id, product, batch FROM crop_inputs WHERE receiptId = ?1
     UNION ALL
     SELECT 'medicine_purchases', id, product, batch FROM medicine_purchases AS medicine
     WHERE purchasedAt = ?2 AND supplier = ?3 AND ?1 = (
       SELECT id FROM receipts WHERE spentAt = ?2 AND supplier = ?3
         AND createdAt BETWEEN strftime('%Y-%m-%dT%H:%M:%fZ', medicine.createdAt, '-10 seconds') AND medicine.createdAt
       ORDER BY createdAt DESC LIMIT 1)`,
    id,
    spentAt,
    supplier,
  );
