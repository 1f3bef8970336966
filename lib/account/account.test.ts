import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { inDocuments, listFolder, readText, writeText } from '@/lib/device/files';
import { home } from '@/lib/device/home.node';
import { schedule, scheduled } from '@/lib/device/notify';
import { getFarmCode } from '@/lib/link/call';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { select, write } from '@/lib/store/db';
import { setMeta, setMetaText } from '@/lib/store/meta';
import { insert } from '@/lib/store/rows';
import { SYNCED, TABLE_NAMES } from '@/lib/store/schema';
import { closeForGood, whyNotClosed } from './close';
import { exportEverything } from './export';

freshFarm();
const host = freshHost();

const addReceipt = (id: string) =>
  write((db) =>
    insert(db, 'receipts', {
      id,
      supplier: 'Ridge Feeds',
      spentAt: '2027-02-01',
      createdAt: '2027-02-01T08:00:00.000Z',
      photoUri: 'file:///photo.jpg',
      photoUrl: 'f/photo.jpg',
    }),
  );

const rowsLeft = async () => {
  const counts = await Promise.all(TABLE_NAMES.map((table) => select(undefined, `SELECT 1 FROM ${table}`)));
  return counts.flat().length;
};

/** Whether the words stand anywhere in the database's files, deleted or not. */
const isWritten = (words: string) =>
  readdirSync(home())
    .filter((name) => name.startsWith('tavrel.db'))
    .some((name) => readFileSync(join(home(), name)).includes(words));

test('the export holds all of the farm’s records and the chosen settings, and no secret', async () => {
  await addReceipt('r1');
  const job = { id: 'j1', fieldIds: '[]', task: 'slurry', shareToken: 'my token', createdAt: '2027-02-01' };
  await write((db) => insert(db, 'field_jobs', job));
  for (const key of ['payDays', 'payday', 'bankSortCode', 'farmCode', 'deviceKey'] as const)
    await setMetaText(key, `my ${key}`);
  const { file, counts } = await exportEverything();
  const written = JSON.parse(await readText(inDocuments(file)));
  expect(written).toMatchObject({ app: 'Tavrel', format: 1, rota: [], animals: [] });
  expect(written.receipts).toMatchObject([{ id: 'r1', photoUrl: 'f/photo.jpg', total: null }]);
  expect(written.receipts[0]).not.toHaveProperty('photoUri');
  expect(written.field_jobs).toMatchObject([{ id: 'j1', task: 'slurry' }]);
  expect(written.field_jobs[0]).not.toHaveProperty('shareToken');
  expect(written.settings).toEqual({ payDays: 'my payDays', bankSortCode: 'my bankSortCode' });
  expect(counts).toMatchObject({ receipts: 1, rota: 0 });
  expect(SYNCED.filter((table) => !written[table])).toEqual([]);
  await setMeta('arrival', 'coming');
  await expect(exportEverything()).rejects.toThrow('aren’t all here yet');
});

test("a table that can't be read fails the export", async () => {
  await write((db) => db.run('DROP TABLE rota'));
  await expect(exportEverything()).rejects.toThrow();
});

test('closing the account leaves nothing, also when a sync is under way', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await addReceipt('r1');
  await writeText(inDocuments('Tavrel export 2027-02-01.json'), '{}');
  await writeText(inDocuments('voice-1.m4a'), 'sound');
  await schedule({ title: 'Pay Ridge Feeds', body: '' }, 3600);
  const pull = holdAnswer(host, 'pull');
  const run = syncNow().catch(() => 'ended');
  await pull.asked;
  expect(isWritten('Ridge Feeds')).toBe(true);
  await closeForGood('Tavrel export 2027-02-01.json');
  pull.answer();
  expect(await run).toBe('ended');
  expect([await rowsLeft(), await scheduled(), await getFarmCode()]).toEqual([0, [], null]);
  expect(isWritten('Ridge Feeds')).toBe(false);
  expect(await listFolder(inDocuments())).toEqual(['Tavrel export 2027-02-01.json']);
  expect(host.db.prepare('SELECT * FROM farms WHERE code = ?').all(farm)).toEqual([]);
});

test('a farm closed from another phone counts as closed; one that refuses, or is out of reach, keeps all', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await addReceipt('r1');
  host.fault = () => 'lost';
  const lost = await closeForGood().catch((error) => error);
  expect(whyNotClosed(lost)).toMatch(/^Needs signal/);
  host.fault = () => undefined;
  host.db.exec('DELETE FROM members');
  const refused = await closeForGood().catch((error) => error);
  expect(whyNotClosed(refused)).toMatch(/^This phone is not the one/);
  expect(await getFarmCode()).toBe(farm);

  host.db.exec('DELETE FROM farms');
  await closeForGood();
  expect(await rowsLeft()).toBe(0);
});
