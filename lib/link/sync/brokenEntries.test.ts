import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addMessage } from '@/dev/host/actions/support';
import { getFarmCode } from '@/lib/link/call';
import { createFarmBackup, getWorkerCode } from '@/lib/link/farm/farm';
import { fetchEmailedBills, getBillAddress } from '@/lib/link/papers/emailedBills';
import { pullSupport } from '@/lib/link/support/support';
import { listAnimals } from '@/lib/store/herd/animals';
import { meta, setMeta } from '@/lib/store/meta';
import { addBill, listBills } from '@/lib/store/money/bills';
import { getBusinessDetails, setBusinessDetails } from '@/lib/store/money/business';
import { listSupportMessages } from '@/lib/store/talk/support';
import { syncNow } from './sync';

freshFarm();
const host = freshHost();

const BROKEN = { text: 'an object' };

test('a broken entry in an answer is passed over, and what stands beside it comes in', async () => {
  await setMeta('payday', 28);
  await setMeta('farmAssured', true);
  await createFarmBackup('Hill Farm');
  const [cow, calf] = [animal({ id: 'cow', tag: 'UK1', createdAt: '2027' }), animal({ id: 'calf', tag: 'UK2' })];
  const pulled = (data: object) => void (host.answers.pull = { data });
  pulled({
    animals: [
      { ...cow, groupName: BROKEN },
      { ...calf, tag: BROKEN },
    ],
    tombstones: [null, 7],
  });
  await syncNow();
  expect(await listAnimals()).toMatchObject([{ tag: 'UK1', groupName: null }]);

  const business = { fields: { vatNumber: BROKEN, tradingName: 'Hill Farm' }, updatedAt: '2099-01-01T00:00:00.000Z' };
  pulled({ animals: [{ ...cow, tag: BROKEN, groupName: 'Cows' }], business });
  host.answers.settingsPull = {
    settings: { payday: { value: BROKEN }, farmAssured: null, cph: { value: '12/3' } },
  } as never;
  await syncNow();
  expect(await listAnimals()).toMatchObject([{ tag: 'UK1', groupName: 'Cows' }]);
  expect(await getBusinessDetails()).toMatchObject({ tradingName: 'Hill Farm', vatNumber: '' });
  expect([await meta('payday'), await meta('farmAssured'), await meta('cph')]).toEqual([28, true, '12/3']);

  const message = { id: 'm1', role: 'team', created_at: '2027-01-01T08:00:00.000Z', has_image: false };
  const messages = [
    null,
    { ...message, id: 'm0', created_at: BROKEN },
    message,
    { ...message, id: 'm2', body: BROKEN },
  ];
  host.answers.supportPull = { messages } as never;
  expect(await pullSupport()).toBe(2);
  expect((await listSupportMessages()).map(({ id, body }) => [id, body])).toEqual([
    ['m1', ''],
    ['m2', ''],
  ]);

  const bill = { id: 'b1', payee: 'Vet', dueDate: '2027-02-01', amount: 5 };
  host.answers.bills = { bills: [null, { ...bill, id: 'b0', payee: BROKEN }, { ...bill, sender: BROKEN }] } as never;
  expect(await fetchEmailedBills()).toBe(1);
  expect(await listBills()).toMatchObject([{ id: 'b1', sender: null }]);
});

test('an address or a code of another shape isn’t kept, and one kept before is asked for anew', async () => {
  const answers: Record<string, unknown> = host.answers;
  for (const joinCode of [BROKEN, 'no code']) {
    answers.create = { joinCode };
    await expect(createFarmBackup('Hill Farm')).rejects.toThrow();
  }
  expect(await getFarmCode()).toBeNull();
  delete answers.create;
  await createFarmBackup('Hill Farm');
  for (const [key, asked, read] of [
    ['billAddress', 'address', getBillAddress],
    ['workerCode', 'workerCode', getWorkerCode],
  ] as const) {
    await setMeta(key, '[object Object]');
    answers[key] = { [asked]: BROKEN };
    await expect(read()).rejects.toThrow();
    delete answers[key];
    expect(await read()).toMatch(key === 'billAddress' ? /^\w+@/ : /^\w+$/);
  }
});

test('words in place of a time keep nothing from coming afterwards', async () => {
  await setBusinessDetails({ vatNumber: 'GB 1' });
  const farm = await createFarmBackup('Hill Farm');
  const bill = await addBill({ payee: 'Vet', dueDate: '2027-02-01' });
  const paid = (at: string) => ({ ledger: { paid: [{ kind: 'bill', id: bill, paidOn: '2027-01-03', at }] } });
  const message = { id: 'm1', role: 'team', body: 'Hello', created_at: 'today', has_image: false };
  const business = { fields: { vatNumber: BROKEN }, updatedAt: '2099-01-01T00:00:00Z' };
  host.answers.supportPull = { messages: [message] } as never;
  host.answers.pull = {
    data: { ...paid('soon'), business: { ...business, changedAt: { vatNumber: '2099-01-01T00:00:00Z' } } },
  } as never;
  await syncNow();
  await pullSupport();
  host.answers.pull = {
    data: { ...paid('2027-01-04'), business: { fields: { vatNumber: 'GB 2' }, updatedAt: 'soon' } },
  };
  delete host.answers.supportPull;
  await syncNow();
  expect(await listBills()).toMatchObject([{ paid: 1 }]);
  expect((await getBusinessDetails()).vatNumber).toBe('GB 1');
  addMessage(host, farm, 'team', 'Hello again');
  expect(await pullSupport()).toBe(1);
});
