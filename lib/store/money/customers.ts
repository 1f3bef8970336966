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

const isSame = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();

/**
 * Finds a customer by name and e-mail: an office may have one for several farms. Where one of the two has no e-mail, the
 * name alone decides.
 */
export function findCustomer(customers: readonly CustomerRecord[], { name, email }: Pick<Invoiced, 'name' | 'email'>) {
  const named = customers.filter((one) => isSame(one.name, name));
  if (!email?.trim()) return named[0];
  return named.find((one) => isSame(one.email ?? '', email)) ?? named.find((one) => !one.email?.trim());
}

/** Keeps the customer of an invoice for the next one. */
export const rememberCustomer = ({ vatRegistered, ...given }: Invoiced, open?: Db) =>
  save(async (db) => {
    const name = given.name.trim();
    const lastUsedAt = nowIso();
    const known = findCustomer(await listCustomers(db), given); // SQLite lowers only the letters A to Z
    const customer = {
      name,
      email: given.email?.trim() || (known?.email ?? null),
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
