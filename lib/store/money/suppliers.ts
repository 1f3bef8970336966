import { isDay, todayIso } from '@/lib/base/days';
import { select, write, type Db } from '@/lib/store/db';
import { metaOrNone, setMeta } from '@/lib/store/meta';

/** A supplier's name as it is compared: its letters, without company words and what stands in brackets. */
export const supplierKey = (name?: string | null) =>
  (name ?? '')
    .toLowerCase()
    .replace(/\b(ltd|limited|plc|direct|t\/a|store)\b/g, '')
    .replace(/\([^)]*\)/g, '')
    .replace(/[^a-z]/g, '');

/** A supplier worth asking to e-mail its bills. */
export type SupplierToAsk = { key: string; name: string; email: string | null; count: number; askedOn: string | null };

/** One way that a supplier's name is written, and how often. */
type Named = { name: string; count: number; sender?: string | null; at?: string };

/** The suppliers that the farm's papers name most often. A list that can't be read counts as empty: this only suggests. */
export async function suppliersToAsk(most = 15, open?: Db): Promise<SupplierToAsk[]> {
  const read = (sql: string) => select<Named>(open, sql).catch(() => []);
  const named = await Promise.all([
    read(`SELECT payee AS name, COUNT(*) AS count, sender, MAX(createdAt) AS at FROM bills
          GROUP BY payee, sender ORDER BY MIN(rowid)`),
    read('SELECT supplier AS name, COUNT(*) AS count FROM receipts GROUP BY supplier ORDER BY MIN(rowid)'),
    read(`SELECT supplier AS name, COUNT(*) AS count FROM medicine_purchases WHERE supplier IS NOT NULL
          GROUP BY supplier ORDER BY MIN(rowid)`),
  ]);
  const asked = await daysAsked(open);
  const suppliers = new Map<string, { count: number; names: Map<string, number>; email: string | null; at: string }>();
  for (const { name, count, sender, at = '' } of named.flat()) {
    const key = supplierKey(name);
    if (key.length < 3) continue;
    const supplier = suppliers.get(key) ?? { count: 0, names: new Map(), email: null, at: '' };
    suppliers.set(key, supplier);
    supplier.count += count;
    supplier.names.set(name.trim(), (supplier.names.get(name.trim()) ?? 0) + count);
    const email = emailIn(sender);
    if (email && at >= supplier.at) Object.assign(supplier, { email, at });
  }
  return [...suppliers]
    .sort(([, a], [, b]) => b.count - a.count)
    .slice(0, most)
    .map(([key, { count, names, email }]) => {
      const [[name] = ['']] = [...names].sort(([, a], [, b]) => b - a);
      return { key, name, email, count, askedOn: asked.get(key) ?? null };
    });
}

/** The address in a sender's text, unless it is the service host's own, which only forwards. */
function emailIn(sender?: string | null) {
  const [email] = /[^\s<>"@]+@[^\s<>"]+\.[a-z]{2,}/i.exec(sender ?? '') ?? [];
  const own = process.env.EXPO_PUBLIC_SERVICE_DOMAIN;
  const domain = email?.toLowerCase().replace(/.*@/, '');
  return !domain || (own && `.${domain}`.endsWith(`.${own}`)) ? null : email?.toLowerCase();
}

/** The day that each supplier was last asked, by its key. */
async function daysAsked(open?: Db) {
  const asked = (await metaOrNone('suppliersAsked', open)) ?? {};
  return new Map(Object.entries(asked).filter((entry): entry is [string, string] => isDay(entry[1])));
}

/** Remembers that a supplier was asked today. Gives no notice. */
export const markSupplierAsked = (key: string, open?: Db) =>
  write(async (db) => {
    const asked = (await daysAsked(db)).set(key, todayIso());
    await setMeta('suppliersAsked', Object.fromEntries(asked), db);
  }, open);
