import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { inDocuments, writeText } from '@/lib/device/files';
import { shown } from '@/lib/device/notify.node';
import { getFarmCode } from '@/lib/link/call';
import { syncNow } from '@/lib/link/sync/sync';
import { listAnimals } from '@/lib/store/herd/animals';
import { getFilingManagedByUs, setFilingManagedByUs } from '@/lib/store/herd/reports';
import { setMeta } from '@/lib/store/meta';
import { addReceipt } from '@/lib/store/money/receipts';
import { isFarmClosed } from './closedFarm';
import { closeAccount, createFarmBackup, joinFarm } from './farm';

freshFarm();
const host = freshHost();

const tags = async () => (await listAnimals()).map(({ tag }) => tag).sort();

test('a farm closed on another phone keeps its records here, and all of them go to its next backup', async () => {
  const photo = inDocuments('photo.jpg');
  await writeText(photo, 'picture');
  await addReceipt({ supplier: 'Store', spentAt: '2027-01-01', photoUri: photo });
  await setMeta('cph', '12/345/6789');
  await born('UK1');
  const farm = await createFarmBackup('Hill Farm');
  await setFilingManagedByUs(true);
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await closeAccount();
  });

  shown.length = 0;
  await expect(syncNow()).rejects.toThrow('Unknown farm code');
  await born('UK2');
  const asked: string[] = [];
  host.fault = (_, action) => void asked.push(action);
  await expect(syncNow()).rejects.toThrow('Unknown farm code');
  expect(asked).toEqual(['join']);
  expect(shown.map(({ title }) => title)).toEqual(['Your farm is no longer backed up']);
  expect([await isFarmClosed(), await getFilingManagedByUs(), await tags()]).toEqual([true, false, ['UK1', 'UK2']]);

  host.fault = () => 'lost';
  await expect(createFarmBackup('Hill Farm')).rejects.toThrow();
  expect(await getFarmCode()).toBe(farm);
  host.fault = () => undefined;
  const next = await createFarmBackup('Hill Farm');
  expect([await getFarmCode(), next === farm, await isFarmClosed()]).toEqual([next, false, false]);
  const held = (sql: string) => host.db.prepare(sql).all(next);
  expect(held(`SELECT row ->> 'tag' AS tag FROM records WHERE farm = ? AND tbl = 'animals' ORDER BY 1`)).toEqual([
    { tag: 'UK1' },
    { tag: 'UK2' },
  ]);
  expect(held('SELECT key, value FROM settings WHERE farm = ?')).toEqual([{ key: 'cph', value: '12/345/6789' }]);
  expect(held('SELECT content FROM files WHERE farm = ?')).toHaveLength(1);
});
