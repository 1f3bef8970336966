/*
 * Loses or delays requests to a test host, then polls that host's database for what arrives once
 * sendWaiting is called. The first test goes through a failed sync, a run within the hour and two
 * jumps of the clock; the second has a photo whose request was lost. sendWaiting gives notice of a
 * change and doesn't await the run that follows, so arrivals are polled for.
 */
import { expect, test, vi } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { inDocuments, writeText } from '@/lib/device/files';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { armAutoSync, syncNow } from '@/lib/link/sync/sync';
import { addReceipt } from '@/lib/store/money/receipts';
import { pendingSupportMessages, queueSupportMessage } from '@/lib/store/talk/support';
import { sendWaiting } from './sendWaiting';

freshFarm();
const host = freshHost();

test('what was saved without signal goes up when it returns; with nothing waiting, no more than once an hour', async () => {
  await createFarmBackup('Hill Farm');
  const tagsThere = () => host.db.prepare(`SELECT row ->> 'tag' AS tag FROM records WHERE tbl = 'animals'`).all();
  host.fault = () => 'lost';
  armAutoSync(async () => {});
  await born('UK1');
  await syncNow().catch(() => {});
  await queueSupportMessage('A long video', null);
  const asked: string[] = [];
  const pushed = expect.poll(tagsThere).toEqual([{ tag: 'UK1' }]);
  // The answer to supportSend is held back until the record is in the host's database, so a
  // sendWaiting that awaited support first would get stuck here.
  host.fault = (_, action) => {
    asked.push(action);
    return action === 'supportSend' ? { until: pushed } : undefined;
  };
  await sendWaiting();
  await pushed;
  await syncNow();
  await expect.poll(pendingSupportMessages).toEqual([]);
  expect(asked.filter((action) => action === 'supportSend')).toHaveLength(1); // no record waited for its answer

  let runs = 0;
  host.fault = (_, action) => void (action === 'push' && runs++);
  await sendWaiting();
  await syncNow();
  expect(runs).toBe(1); // the one asked for here
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_700_000);
  await sendWaiting();
  await expect.poll(() => runs).toBe(2);
  vi.restoreAllMocks(); // the clock is put back
  // last.began now lies 3,700,000 ms ahead, so it takes the absolute difference to make this more
  // than an hour.
  await sendWaiting();
  await expect.poll(() => runs).toBe(3);
});

test('a photo that a run left behind goes up too when the signal returns', async () => {
  const photoUri = inDocuments('receipt.jpg');
  await writeText(photoUri, 'a photo');
  await addReceipt({ supplier: 'Store', spentAt: '2027-01-01', photoUri });
  host.fault = (path) => (path === '/api/photo' ? 'lost' : undefined);
  await createFarmBackup('Hill Farm');
  host.fault = () => undefined;
  armAutoSync(async () => {});
  // A lost photo doesn't make its run fail, as uploadPhotos catches that and counts it; photosWait
  // is what gets this call past the hour.
  await sendWaiting();
  await expect.poll(() => host.db.prepare('SELECT path FROM files').all()).toHaveLength(1);
});
