import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { meta } from '@/lib/store/meta';
import { duplicateReceipts, notDuplicates } from './duplicates';
import { addReceipt } from './receipts';

freshFarm();

const receipt = (supplier: string, total: number, spentAt = '2026-05-01') => addReceipt({ supplier, total, spentAt });

test('receipts of one supplier, day and total are a group, the dearest first', async () => {
  await receipt('Ridge (Feeds) Ltd', 24.99);
  await receipt('RIDGE feeds-direct', 24.994);
  await receipt('Ridge', 24.99, '2026-05-02');
  await receipt('Hill Vets', 24.99);
  await receipt('Hill Vets', 25);
  for (let i = 0; i < 2; i++) await receipt('24/7', 60);
  for (let i = 0; i < 3; i++) await receipt('Fuel', 20);
  const groups = await duplicateReceipts();
  expect(groups.map(({ key, supplier, receipts }) => [key, supplier, receipts.length])).toEqual([
    ['fuel', 'Fuel', 3],
    ['ridge', 'Ridge (Feeds) Ltd', 2],
  ]);
});

test('a group that the farmer clears stays away, and no mark is lost', async () => {
  for (const total of [12.5, 12.5, 30, 30]) await receipt('Ridge', total);
  const groups = await duplicateReceipts();
  await Promise.all(groups.map((group) => notDuplicates(group)));
  expect(await duplicateReceipts()).toEqual([]);
  const marks = ['ridge|30|2026-05-01', 'ridge|12.5|2026-05-01'];
  expect(await meta('dupsNotDups')).toEqual(marks);

  await save((db) => db.run('ALTER TABLE meta RENAME COLUMN value TO hidden'));
  await expect(notDuplicates(groups[0]!)).rejects.toThrow(/value/);
  await save((db) => db.run('ALTER TABLE meta RENAME COLUMN hidden TO value'));
  expect(await meta('dupsNotDups')).toEqual(marks);
});
