import { save, select, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type EnterpriseRecord = Row<'enterprises'>;

/** The tables whose rows name the enterprise they are booked to; an empty name is the whole farm. */
const BOOKED = ['receipts', 'bills', 'invoices', 'money_in'] as const;

export const listEnterprises = (open?: Db) =>
  select<EnterpriseRecord>(open, 'SELECT * FROM enterprises ORDER BY createdAt, name');

/** Adds an enterprise, unless its name is empty or there already. */
export const addEnterprise = (typed: string, open?: Db) =>
  write(async (db) => {
    const name = typed.trim();
    // Compared here, since SQLite lowers only the letters A to Z.
    const isThere = (await listEnterprises(db)).some((old) => old.name.toLowerCase() === name.toLowerCase());
    if (!name || isThere) return;
    await insert(db, 'enterprises', { id: id(), name, createdAt: nowIso() });
    db.changed();
  }, open);

/** Takes an enterprise away; what was booked to it goes to the whole farm. */
export const deleteEnterprise = (enterprise: Pick<EnterpriseRecord, 'id' | 'name'>, open?: Db) =>
  save(async (db) => {
    await forgetRow('enterprises', enterprise.id, db);
    for (const table of BOOKED)
      await db.run(`UPDATE ${table} SET enterprise = '' WHERE enterprise = ?`, enterprise.name);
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
