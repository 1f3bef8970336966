import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { makeTestHerd } from '@/dev/host/testHerd';
import { onPhone } from '@/dev/onPhone';
import { deleteFile, fileSize, inDocuments, writeText } from '@/lib/device/files';
import { getFarmCode } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { armAutoSync, syncNow } from '@/lib/link/sync/sync';
import { arrival } from '@/lib/store/arrival';
import { revision } from '@/lib/store/db';
import { listAnimals, recordDeath } from '@/lib/store/herd/animals';
import { meta, setMeta } from '@/lib/store/meta';
import { getBusinessDetails, setBusinessDetails } from '@/lib/store/money/business';
import { addInvoiceRec, getInvoiceSeq, nextInvoiceNumber } from '@/lib/store/money/invoices';
import { addReceipt } from '@/lib/store/money/receipts';
import { pendingVoiceNotes, queueVoiceNote } from '@/lib/store/talk/voiceQueue';
import { closeAccount, createFarmBackup, getWorkerCode, HasToStay, joinFarm } from './farm';
import { setPendingReferral } from './referrals';
import { autoStartTestFarm } from './testFarm';

freshFarm();
const host = freshHost({ testHerd: () => makeTestHerd({ today: '2027-01-01', cattle: 5 }) });

const tags = async () => (await listAnimals()).map(({ tag }) => tag).sort();
const heldTags = (farm: string) =>
  host.db
    .prepare(`SELECT row ->> 'tag' AS tag FROM records WHERE farm = ? AND tbl = 'animals' ORDER BY tag`)
    .all(farm)
    .map(({ tag }: { tag: string }) => tag);

/** Another farm, with a cow, bank details and an invoice. */
const otherFarm = () =>
  onPhone('other', async () => {
    await born('UK9');
    await setBusinessDetails({ tradingName: 'Low Barn', bankSortCode: '09-09-09', vatNumber: 'GB9', payTerms: 'Now' });
    await addInvoiceRec({ number: 'INV-0009', recipient: 'a@b.uk', total: 9 });
    return createFarmBackup('Low Barn');
  });

test('records kept without a code come along; of the settings those of the farm win', async () => {
  const farm = await otherFarm();
  await born('UK1');
  await setBusinessDetails({ tradingName: 'Hill', bankSortCode: '01-01-01', phone: '01' });
  await expect(joinFarm('NOFARM')).rejects.toThrow(/^Unknown farm code$/);
  expect([await getFarmCode(), await tags()]).toEqual([null, ['UK1']]);

  await joinFarm(` ${farm.toLowerCase()} `);
  expect([await getFarmCode(), await tags()]).toEqual([farm, ['UK1', 'UK9']]);
  const details = { tradingName: 'Low Barn', bankSortCode: '09-09-09', vatNumber: 'GB9', phone: '01' };
  expect(await getBusinessDetails()).toMatchObject(details);
  await onPhone('other', async () => {
    await syncNow();
    expect([await tags(), await getBusinessDetails()]).toMatchObject([['UK1', 'UK9'], details]);
  });
});

test('a switch sends all to the old farm, takes nothing of it along, and leads back', async () => {
  const other = await otherFarm();
  const farm = await createFarmBackup('Hill Farm');
  await born('UK1');
  await setBusinessDetails({ tradingName: 'Hill', bankSortCode: '01-01-01', email: 'hill@farm.uk' });
  await nextInvoiceNumber();
  await setMeta('userName', 'Ann');
  const uri = inDocuments('space-true-2027-01-01.png');
  await writeText(uri, 'our fields');
  await setMeta('space:true', { uri });
  const label = inDocuments('tovo/1-0.jpg');
  await writeText(label, 'a photo for the assistant');
  // A calf is born while the last records go up.
  let late: Promise<unknown> | undefined;
  host.fault = (_, action) => void (action === 'push' && (late ??= born('UK2')));
  await joinFarm(other);
  await late;
  host.fault = () => undefined;
  expect(heldTags(farm)).toEqual(['UK1', 'UK2']);
  expect([await tags(), heldTags(other)]).toEqual([['UK9'], ['UK9']]);
  expect(await getBusinessDetails()).toMatchObject({ tradingName: 'Low Barn', bankSortCode: '09-09-09', email: '' });
  expect([await getInvoiceSeq(), await meta('userName')]).toEqual([9, 'Ann']);
  expect([await fileSize(uri), await fileSize(label)]).toEqual([null, null]);

  await joinFarm(farm);
  expect(await tags()).toEqual(['UK1', 'UK2']);
  expect(await getBusinessDetails()).toMatchObject({ tradingName: 'Hill', bankSortCode: '01-01-01', vatNumber: '' });
});

test("a switch builds the reminders anew, also when the new farm's records don't come", async () => {
  const other = await otherFarm();
  await createFarmBackup('Hill Farm');
  const left: unknown[] = [];
  armAutoSync(async () => void left.push(await getFarmCode()));
  host.answers.pull = ({ joinCode }, usual) => {
    if (joinCode === other) throw new Refused(503);
    return usual();
  };
  await expect(joinFarm(other)).rejects.toThrow();
  await expect.poll(() => left).toContain(other);
});

test("what can't go up stops a switch, unless the old farm is closed", async () => {
  const other = await otherFarm();
  const farm = await createFarmBackup('Hill Farm');
  const [note, photo] = [inDocuments('note.m4a'), inDocuments('photo.jpg')];
  await writeText(note, 'sound');
  await writeText(photo, 'picture');
  await queueVoiceNote(note);
  host.answers['/api/transcribe'] = new Refused(503);
  const tryIt = () =>
    joinFarm(other).then(
      () => 'switched',
      (error) => (error instanceof HasToStay ? 'has to stay' : error.message),
    );
  expect(await tryIt()).toBe('has to stay');
  await deleteFile(note);
  await setMeta('weighing', { day: '2027-01-01', weighed: [{ animalId: 'a', tag: 'UK1', kg: 400 }] });
  expect(await tryIt()).toBe('has to stay');
  await setMeta('weighing', { day: '2027-01-01', weighed: [] });
  await addReceipt({ supplier: 'Store', spentAt: '2027-01-01', photoUri: photo });
  host.fault = (path) => (path === '/api/photo' ? 'error' : undefined);
  expect(await tryIt()).toBe('has to stay');
  host.fault = (path, action) => (path === '/api/photo' || action === 'push' ? 'lost' : undefined);
  expect(await tryIt()).toBe('Network request failed');
  expect(await getFarmCode()).toBe(farm);

  await writeText(note, 'sound');
  host.db.prepare('DELETE FROM farms WHERE code = ?').run(farm);
  host.fault = () => undefined;
  expect([await tryIt(), await getFarmCode(), await tags()]).toEqual(['switched', other, ['UK9']]);
  expect(await pendingVoiceNotes()).toEqual([]); // or its words would go to the other farm
});

test('a phone cut off in the middle of a switch joins its own farm again', async () => {
  const other = await otherFarm();
  const farm = await createFarmBackup('Hill Farm');
  host.fault = (_, action) => (action === 'join' ? 'reply lost' : undefined);
  await expect(joinFarm(other)).rejects.toThrow('Network request failed');
  host.db.prepare('DELETE FROM members WHERE farm = ?').run(farm); // a host that keeps a phone on one farm alone
  host.fault = () => undefined;
  expect(await syncNow()).toMatchObject({ pulled: true });
  expect([await getFarmCode(), await meta('joining')]).toEqual([farm, '']);
});

test('a backup is made once, with the code of who told of the app; the staff code is asked for once', async () => {
  expect(await closeAccount()).toEqual({ cloud: false });
  await expect(getWorkerCode()).rejects.toThrow('Back up the farm first');
  await setPendingReferral(' ab12 ');
  host.fault = (_, action) => (action === 'push' ? 'lost' : undefined);
  await expect(createFarmBackup('Hill Farm')).rejects.toThrow(); // the farm is there, its records follow
  host.fault = () => undefined;
  const farm = await createFarmBackup('Hill Farm');
  expect(host.db.prepare('SELECT code, referredBy FROM farms').all()).toEqual([{ code: farm, referredBy: 'AB12' }]);
  expect(await meta('pendingRef')).toBe('');
  const code = await getWorkerCode();
  host.fault = () => 'lost';
  expect(await getWorkerCode()).toBe(code);
});

test('a new phone is shown a farm at work; one that has cattle, or a farm, is not', async () => {
  await setMeta('userName', ' ');
  expect(await autoStartTestFarm()).toBe(true);
  expect(host.db.prepare('SELECT name FROM farms').all()).toEqual([{ name: 'Test farm' }]);
  expect((await listAnimals()).every(({ id }) => id.startsWith('test-'))).toBe(true);
  expect(await autoStartTestFarm()).toBe(false);
  await onPhone('other', async () => {
    const { id: animalId } = await born('UK1');
    await recordDeath({ animalId, date: '2027-01-02' });
    expect(await autoStartTestFarm()).toBe(false);
  });
});

test('a farm’s first records are on their way until they have come, and late once they couldn’t', async () => {
  const farm = await otherFarm();
  host.fault = (_, action) => (action === 'pull' ? 'error' : undefined);
  await expect(joinFarm(farm)).rejects.toThrow();
  expect(await arrival()).toBe('late');
  const before = revision.get();
  host.fault = () => undefined;
  const run = syncNow();
  await expect.poll(tags).toEqual(['UK9']);
  expect(revision.get()).toBeGreaterThan(before);
  await run;
  expect(await arrival()).toBeNull();

  await syncNow();
  const settled = revision.get();
  await syncNow();
  expect(revision.get()).toBe(settled); // nor does a run that brings nothing have any screen read anew
});
