import { save, select, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type ReceiptRecord = Row<'receipts'>;

type NewReceipt = Pick<ReceiptRecord, 'supplier' | 'spentAt'> &
  Partial<Pick<ReceiptRecord, 'photoUri' | 'total' | 'vat' | 'category' | 'note' | 'enterprise'>>;

/** Records money already paid out; gives the receipt's id. */
export const addReceipt = (receipt: NewReceipt, open?: Db) =>
  save(async (db) => {
    const row = { ...receipt, id: id(), photoUrl: null, createdAt: nowIso() };
    await insert(db, 'receipts', row);
    return row.id;
  }, open);

/** Notes where the service host keeps a receipt's photo. Gives no notice. */
export const setReceiptPhotoUrl = (receiptId: string, photoUrl: string, open?: Db) =>
  write((db) => update(db, 'receipts', receiptId, { photoUrl }), open);

export const listReceipts = (open?: Db) =>
  select<ReceiptRecord>(open, 'SELECT * FROM receipts ORDER BY spentAt DESC, createdAt DESC');

/** Whether it is a ticket that an assessor asks for. */
export const isTicket = ({ category }: Pick<ReceiptRecord, 'category'>) => category === 'feed' || category === 'fuel';

export const deleteReceipt = (receiptId: string, open?: Db) => save((db) => forgetRow('receipts', receiptId, db), open);
