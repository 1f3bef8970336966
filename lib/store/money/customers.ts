import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type CustomerRecord = Row<'customers'>;

type Invoiced = {
  name: string;
  email?: string | null;
  address?: string | null;
  holdingNumber?: string | null;
  vatRegistered?: boolean | null;
};

/** Those last invoiced first. */
export const listCustomers = (open?: Db) =>
  select<CustomerRecord>(open, 'SELECT * FROM customers ORDER BY lastUsedAt DESC, name');

/** Keeps the customer of an invoice for the next one, known again by e-mail, or by name where there is none. */
export const rememberCustomer = ({ vatRegistered, ...given }: Invoiced, open?: Db) =>
  save(async (db) => {
    const name = given.name.trim();
    const email = given.email?.trim();
    const lastUsedAt = nowIso();
    // Compared here, since SQLite lowers only the letters A to Z.
    const same = (a: string | null, b: string) => a?.toLowerCase() === b.toLowerCase();
    const known = (await listCustomers(db)).find((old) => (email ? same(old.email, email) : same(old.name, name)));
    const customer = {
      name,
      email: email ?? known?.email ?? null,
      address: given.address?.trim() || (known?.address ?? null),
      holdingNumber: given.holdingNumber?.trim() || (known?.holdingNumber ?? null),
      vatRegistered: vatRegistered == null ? (known?.vatRegistered ?? null) : Number(vatRegistered),
      lastUsedAt,
    };
    if (known) await update(db, 'customers', known.id, customer);
    else await insert(db, 'customers', { ...customer, id: id(), createdAt: lastUsedAt });
  }, open);

export const forgetCustomer = (customerId: string, open?: Db) =>
  save((db) => forgetRow('customers', customerId, db), open);
