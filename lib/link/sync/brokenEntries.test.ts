import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { fetchEmailedBills } from '@/lib/link/papers/emailedBills';
import { pullSupport } from '@/lib/link/support/support';
import { listAnimals } from '@/lib/store/herd/animals';
import { meta, setMeta } from '@/lib/store/meta';
import { getBusinessDetails } from '@/lib/store/money/business';
import { listBills } from '@/lib/store/money/bills';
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
