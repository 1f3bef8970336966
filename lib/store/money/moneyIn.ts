import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type MoneyInRecord = Row<'money_in'>;

type NewMoneyIn = Pick<MoneyInRecord, 'receivedOn' | 'category' | 'gross'> &
  Partial<Pick<MoneyInRecord, 'payer' | 'deductions' | 'vat' | 'enterprise' | 'note'>>;

/** Records a sum received that is not an invoice. */
export const addMoneyIn = (money: NewMoneyIn, open?: Db) =>
  save(async (db) => {
    await insert(db, 'money_in', { ...money, id: id(), createdAt: nowIso() });
  }, open);

export const listMoneyIn = (open?: Db) =>
  select<MoneyInRecord>(open, 'SELECT * FROM money_in ORDER BY receivedOn DESC, createdAt DESC');

/** Takes a sum off the books, and with a milk cheque its statement: left behind it would still count as milk sold. */
export const deleteMoneyIn = (moneyInId: string, open?: Db) =>
  save(async (db) => {
    await forgetRow('money_in', moneyInId, db);
    const statements = await select<{ id: string }>(db, 'SELECT id FROM milk WHERE moneyInId = ?', moneyInId);
    for (const statement of statements) await forgetRow('milk', statement.id, db);
  }, open);
