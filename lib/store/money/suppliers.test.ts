import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { save } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { addReceipt } from './receipts';
import { markSupplierAsked, supplierKey, suppliersToAsk } from './suppliers';

freshFarm();

test.each([
  ['Ridge (Feeds) Ltd', 'ridge'],
  ['RIDGE feeds-direct', 'ridgefeeds'],
  ['Smith t/a The Farm Store', 'smiththefarm'],
  ['Co-op 24', 'coop'],
  [null, ''],
])('%s is compared as "%s"', (name, key) => expect(supplierKey(name)).toBe(key));

const emailed = (payee: string, sender: string | null, createdAt: string) =>
  save((db) =>
    insert(db, 'bills', { id: createdAt + payee, payee, sender, createdAt, dueDate: 'x', paid: 0, confirmed: 1 }),
  );

test('the suppliers named most are asked first, at the address last seen', async () => {
  vi.stubEnv('EXPO_PUBLIC_SERVICE_DOMAIN', 'host.example');
  await emailed('Ridge Ltd', 'Ridge <New@Ridge.example>', '2026-02-01');
  await emailed('Ridge', '"Ridge" <old@ridge.example>', '2026-01-01');
  await emailed('Ridge', 'bills@in.host.example', '2026-03-01');
  for (const supplier of ['Ridge', 'RIDGE', 'Co-op', 'Ab', 'Constructor'])
    await addReceipt({ supplier, spentAt: '2026-01-01' });
  const purchase = { product: 'Salve', purchasedAt: '2026-01-01', createdAt: 'x' };
  await save(async (db) => {
    await insert(db, 'medicine_purchases', { ...purchase, id: 'a', supplier: 'Co-op' });
    await insert(db, 'medicine_purchases', { ...purchase, id: 'b' });
  });
  await Promise.all([markSupplierAsked('coop'), markSupplierAsked('someone')]);
  const suppliers = [
    { key: 'ridge', name: 'Ridge', email: 'new@ridge.example', count: 5, askedOn: null },
    { key: 'coop', name: 'Co-op', email: null, count: 2, askedOn: todayIso() },
    { key: 'constructor', name: 'Constructor', email: null, count: 1, askedOn: null },
  ];
  expect(await suppliersToAsk()).toEqual(suppliers);
  expect(await suppliersToAsk(2)).toEqual(suppliers.slice(0, 2));
  vi.unstubAllEnvs();
});
