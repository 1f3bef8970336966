import { save, select, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type EnterpriseRecord = Row<'enterprises'>;

/** The tables whose rows name the enterprise they are booked to; an empty name is the whole farm. */
const BOOKED = ['receipts', 'bills', 'invoices', 'money_in'] as const;

const allEnterprises = (open?: Db) =>
  select<EnterpriseRecord>(open, 'SELECT * FROM enterprises ORDER BY createdAt, name');

/** Whether both have the same name. Compared here, since SQLite lowers only the letters A to Z. */
const isSame = (one: { name: string }, other: { name: string }) => one.name.toLowerCase() === other.name.toLowerCase();

/** The farm's enterprises, the oldest first. One that two phones added has two rows, of which the older stands for both. */
export const listEnterprises = async (open?: Db) =>
  (await allEnterprises(open)).filter((one, i, all) => all.findIndex((other) => isSame(one, other)) === i);

/** Adds an enterprise, unless its name is empty or there already. */
export const addEnterprise = (typed: string, open?: Db) =>
  write(async (db) => {
    const name = typed.trim();
    const isThere = (await allEnterprises(db)).some((old) => isSame(old, { name }));
    if (!name || isThere) return;
    await insert(db, 'enterprises', { id: id(), name, createdAt: nowIso() });
    db.changed();
  }, open);

/** Takes an enterprise away, with every row that has its name; what was booked to it goes to the whole farm. */
export const deleteEnterprise = (enterprise: Pick<EnterpriseRecord, 'id' | 'name'>, open?: Db) =>
  save(async (db) => {
    const rows = (await allEnterprises(db)).filter((row) => row.id === enterprise.id || isSame(row, enterprise));
    for (const row of rows) {
      await forgetRow('enterprises', row.id, db);
      for (const table of BOOKED) await db.run(`UPDATE ${table} SET enterprise = '' WHERE enterprise = ?`, row.name);
    }
  }, open);

type Books = { category?: string | null; enterprise?: string | null };

/** Books a record to another category or enterprise; one that isn't given stays. */
export const setBooks = (
  table: 'receipts' | 'bills' | 'invoices',
  recordId: string,
  { category, enterprise }: Books,
  open?: Db,
) =>
  save(async (db) => {
    if (category !== undefined) await update(db, table, recordId, { category });
    if (enterprise !== undefined) await update(db, table, recordId, { enterprise });
  }, open);
