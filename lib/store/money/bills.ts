import { addDays, isDay, todayIso } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { vatIn } from '@/lib/base/money';
import { save, select, selectOne, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { confirmBillInputs, forgetBillInputs } from '@/lib/store/land/cropInputs';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type BillRecord = Row<'bills'>;

type NewBill = Pick<BillRecord, 'payee' | 'dueDate'> &
  Partial<Pick<BillRecord, 'amount' | 'photoUri' | 'vat' | 'category' | 'billedOn' | 'enterprise'>>;

/** A due date as it is stored: the day it reads as, else the words typed ("end of month"). */
const billDay = (typed: string) => toIsoDay(typed) ?? typed.trim();

/** Records a bill to pay, entered by the farmer and so needing no check; gives its id. */
export const addBill = (bill: NewBill, open?: Db) =>
  save(async (db) => {
    const row = { ...bill, id: id(), dueDate: billDay(bill.dueDate), paid: 0, confirmed: 1, createdAt: nowIso() };
    await insert(db, 'bills', row);
    return row.id;
  }, open);

/** Corrects a bill. A photo, category, bill date or enterprise that isn't given stays; a VAT that isn't is cleared. */
export const updateBill = (
  billId: string,
  { payee, dueDate, amount = null, vat = null, ...more }: NewBill,
  open?: Db,
) =>
  save((db) => {
    const given = Object.fromEntries(Object.entries(more).filter(([, value]) => value != null));
    return update(db, 'bills', billId, { ...given, payee, dueDate: billDay(dueDate), amount, vat });
  }, open);

export const getBill = async (billId: string, open?: Db) =>
  (await selectOne<BillRecord>(open, 'SELECT * FROM bills WHERE id = ?', billId)) ?? null;

/** Notes where the service host keeps a bill's document. Gives no notice. */
export const setBillDocPath = (billId: string, docPath: string, open?: Db) =>
  write((db) => update(db, 'bills', billId, { docPath }), open);

/** Unpaid ones first, then by due day. */
export const listBills = (open?: Db) => withDueDays('SELECT * FROM bills ORDER BY paid, dueDate', open);

/** A credit note is kept among the bills, but nobody has to pay it. */
export const isCredit = ({ amount }: Pick<BillRecord, 'amount'>) => amount !== null && amount < 0;

/** Unpaid bills due within so many days, overdue ones too, the next one due first. */
export async function dueBills(days = 7, open?: Db) {
  const until = addDays(todayIso(), days);
  const unpaid = await withDueDays('SELECT * FROM bills WHERE paid = 0 AND confirmed <> 0 ORDER BY dueDate', open);
  return unpaid.filter((bill) => bill.dueDate <= until && isDay(bill.dueDate) && !isCredit(bill));
}

/** Reads bills, and first stores as days the due dates that an older version kept as typed ("30/09/2026"). */
async function withDueDays(sql: string, open?: Db) {
  const bills = await select<BillRecord>(open, sql);
  const typed = bills.filter(({ dueDate }) => !/^\d{4}-\d\d-\d\d$/.test(dueDate) && toIsoDay(dueDate));
  if (!typed.length) return bills;
  return save(async (db) => {
    for (const { id: billId, dueDate } of typed)
      await db.run('UPDATE bills SET dueDate = ? WHERE id = ? AND dueDate = ?', billDay(dueDate), billId, dueDate);
    return select<BillRecord>(db, sql);
  }, open);
}

/** Bills read from e-mails that wait for the farmer, the newest first. */
export const billsToCheck = (open?: Db) =>
  select<BillRecord>(open, 'SELECT * FROM bills WHERE confirmed = 0 ORDER BY createdAt DESC');

/**
 * The farmer says that an e-mailed bill is right, and with it the crop inputs read off it. VAT that it can't have in it
 * was misread: without any, the books ask for it.
 */
export const confirmBill = (billId: string, open?: Db) =>
  save(async (db) => {
    const { amount = null, vat = null } = (await getBill(billId, db)) ?? {};
    await update(db, 'bills', billId, { confirmed: 1, vat: vatIn(amount, vat) });
    await confirmBillInputs(billId, db);
  }, open);

export const deleteBill = (billId: string, open?: Db) => save((db) => forgetBill(billId, db), open);

/** Forgets a bill and the crop inputs read off it that nobody has confirmed. Gives no notice. */
export const forgetBill = (billId: string, open?: Db) =>
  write(async (db) => {
    await forgetRow('bills', billId, db);
    await forgetBillInputs(billId, db);
  }, open);
