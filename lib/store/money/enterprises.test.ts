import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { write } from '@/lib/store/db';
import { insertAll } from '@/lib/store/rows';
import { addEnterprise, deleteEnterprise, listEnterprises, setBooks } from './enterprises';
import { addMoneyIn, listMoneyIn } from './moneyIn';
import { addReceipt, listReceipts } from './receipts';

freshFarm();

test('an enterprise is there once, and what was booked to it goes to the whole farm', async () => {
  await addEnterprise('Sheep ');
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  for (const name of [' sheep', '  ']) await addEnterprise(name);
  expect(notice).not.toHaveBeenCalled();

  for (const enterprise of ['Sheep', 'sheep']) {
    await addReceipt({ supplier: enterprise, spentAt: '2026-01-01', enterprise });
    await addMoneyIn({ receivedOn: '2026-01-01', category: 'other', gross: 1, payer: enterprise, enterprise });
  }
  notice.mockClear();
  const [sheep, ...others] = await listEnterprises();
  expect(others).toEqual([]);
  await deleteEnterprise(sheep!);
  expect(notice).toHaveBeenCalledTimes(1);
  expect(await listEnterprises()).toEqual([]);
  const booked = [...(await listReceipts()), ...(await listMoneyIn())].map((record) => record.enterprise).sort();
  expect(booked).toEqual(['', '', 'sheep', 'sheep']);
});

test('an enterprise that two phones added stands once, and goes as one', async () => {
  await write((db) =>
    insertAll(db, 'enterprises', [
      { id: 'theirs', name: 'beef', createdAt: '2026-01-02' },
      { id: 'ours', name: 'Beef', createdAt: '2026-01-01' },
      { id: 'other', name: 'Sheep', createdAt: '2026-01-03' },
    ]),
  );
  for (const enterprise of ['Beef', 'beef', 'Sheep'])
    await addReceipt({ supplier: enterprise, spentAt: '2026-01-01', enterprise });
  const [beef, sheep] = await listEnterprises();
  expect([beef, sheep]).toMatchObject([{ id: 'ours' }, { id: 'other' }]);
  await deleteEnterprise(beef!);
  expect(await listEnterprises()).toEqual([sheep]);
  expect((await listReceipts()).map(({ enterprise }) => enterprise).sort()).toEqual(['', '', 'Sheep']);
});

test('booking a receipt changes only what is given', async () => {
  const id = await addReceipt({ supplier: 'Shop', spentAt: '2026-01-01', category: 'feed', enterprise: 'Beef' });
  await setBooks('receipts', id, { category: null });
  expect(await listReceipts()).toMatchObject([{ category: null, enterprise: 'Beef' }]);
  await setBooks('receipts', id, { category: 'fuel', enterprise: '' });
  expect(await listReceipts()).toMatchObject([{ category: 'fuel', enterprise: '' }]);
});
