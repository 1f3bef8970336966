/*
 * Checks how bills read out of e-mails reach a phone's list. They are put straight into the test
 * host's database, fetched to the phone and then synced, since copies of kept bills go in the sync
 * and not in the fetch. The second test has two phones on one farm.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { addBill, deleteBill, listBills } from '@/lib/store/money/bills';
import type { Row } from '@/lib/store/schema';
import { fetchEmailedBills, getBillAddress } from './emailedBills';

freshFarm();
const host = freshHost();

const bill = (id: string, more: Partial<Row<'bills'>> = {}) => ({
  id,
  payee: 'Ridge Feeds',
  amount: 120,
  dueDate: '2027-03-01',
  reference: `INV-${id}`,
  createdAt: '2027-02-01T08:00:00.000Z',
  source: 'email',
  confirmed: 0,
  ...more,
});

/** Has the service host read these bills out of e-mails. */
function arrive(farm: string, ...bills: object[]) {
  const keep = host.db.prepare('INSERT INTO records (farm, tbl, id, row) VALUES (?, ?, ?, ?)');
  // JSON leaves out undefined fields, so em-0 reaches the phone with no payee at all.
  for (const row of bills as { id: string }[]) keep.run(farm, 'bills', row.id, JSON.stringify(row));
}

test('new bills wait to be checked; deleted, changed and doubled ones stay as the farmer left them', async () => {
  expect([await getBillAddress(), await fetchEmailedBills()]).toEqual([null, 0]);
  const farm = await createFarmBackup('Hill Farm');
  await addBill({ payee: 'Mill Vets', amount: 80, dueDate: '2027-03-09' });
  const noPayee = bill('em-0', { payee: undefined });
  const twin = bill('em-3', { payee: 'Mill Vets Ltd', amount: 80, dueDate: '2027-03-09', reference: null });
  arrive(farm, noPayee, bill('em-1'), bill('em-2'), twin);
  // Three of four: em-0 is passed over, while em-3 still counts as new until the sync.
  expect(await fetchEmailedBills()).toBe(3);
  await syncNow();
  // The sync dropped em-3 as a copy of the typed Mill Vets bill, despite its "Ltd" and missing
  // reference. em-1 and em-2 differ in id and reference alone, and both stay.
  const waiting = (await listBills()).filter(({ confirmed }) => !confirmed);
  expect(waiting.map(({ id }) => id)).toEqual(['em-1', 'em-2']);

  await deleteBill('em-1');
  expect(await fetchEmailedBills()).toBe(0);
  expect((await listBills()).map(({ id }) => id)).not.toContain('em-1');
});

test('an e-mailed bill isn’t dropped for one that another phone has deleted', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const typed = await addBill({ payee: 'Ridge Feeds', amount: 120, dueDate: '2027-03-01' });
  await syncNow();
  // The partner must have the typed bill before it is deleted, or there is nothing to mistake em-1
  // for.
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await syncNow();
  });
  await deleteBill(typed);
  await syncNow();
  arrive(farm, bill('em-1'));
  // The partner fetches em-1 while still holding the typed twin, and learns of the deletion in the
  // sync. Dropping em-1 at the fetch would leave neither.
  await onPhone('partner', async () => {
    await fetchEmailedBills();
    await syncNow();
    expect((await listBills()).map(({ id }) => id)).toEqual(['em-1']);
  });
});
