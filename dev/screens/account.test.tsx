import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { inDocuments, writeText } from '@/lib/device/files';
import { shown } from '@/lib/device/notify.node';
import { getFarmCode } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { getAboutYou, getRegion, needsAboutYou } from '@/lib/link/farm/aboutYou';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { removeMeta } from '@/lib/store/meta';
import { addReceipt } from '@/lib/store/money/receipts';
import YourData from '@/routes/your-data';
import { AboutYou } from '@/ui/account/AboutYou';
import { press, router, type } from './setup';

freshFarm();
const host = freshHost();

test('a number that nobody could ring is asked for again; anything else lets the farmer in', async () => {
  let done = 0;
  render(<AboutYou onDone={() => done++} />);
  await type('Your name', 'Jo');
  await type('Your phone number', '07700 9');
  await press('Wales');
  await press('Save and open Tavrel');
  expect([asked.pop()?.title, await needsAboutYou()]).toEqual(['Your phone number', true]);

  await type('Your phone number', '07700 900123');
  await press('Save and open Tavrel');
  await expect.poll(() => done).toBe(1);
  expect([await getAboutYou(), await getRegion()]).toEqual([{ name: 'Jo', phone: '07700 900123' }, 'GB-WLS']);
});

test('a farm is backed up, exported and only then closed', async () => {
  render(<YourData />);
  await press('Turn on cloud backup');
  await screen.findByText(/This code opens everything/);
  await screen.findByText(/^LAST SYNC \d\d\/\d\d\/\d{4}, \d\d:\d\d:\d\d$/);

  answers.push('Export now');
  await press('Delete account');
  await screen.findByText(/^Exported: 0 records in Tavrel export/);
  expect(asked.pop()?.title).toBe('Export first');

  answers.push('Close it for good');
  await press('Delete account');
  await expect.poll(() => router.replace.mock.calls).toEqual([['/']]);
  expect([await getFarmCode(), asked.map(({ title }) => title)]).toEqual([null, ['Close your account?', 'Closed']]);
});

test('an export from before the phone joined a farm is none of that farm', async () => {
  const farm = await onPhone('partner', () => createFarmBackup('Hill Farm'));
  render(<YourData />);
  await press('Export everything');
  await screen.findByText(/^Exported: 0 records/);
  await type('Farm code', farm);
  await press('Join farm');
  await screen.findByText(farm);
  answers.push('Cancel');
  await press('Delete account');
  await expect.poll(() => asked.at(-1)?.title).toBe('Export first');
  expect(await getFarmCode()).toBe(farm);
});

test('a farm that was closed on another phone is said so, and backed up again under a new code', async () => {
  const old = await createFarmBackup('Hill Farm');
  render(<YourData />);
  await screen.findByText(old);
  host.db.exec('DELETE FROM farms');
  await press('Sync now');
  await screen.findByText(/^This farm was closed on another phone/);
  expect(screen.queryByText(/join|match|signal/i)).toBeNull();
  await press('Turn on cloud backup');
  await screen.findByText(/This code opens everything/);
  expect(await getFarmCode()).not.toBe(old);
});

test('a code that matches no farm is told apart from a lost signal', async () => {
  render(<YourData />);
  await type('Farm code', ' nofarm ');
  await press('Join farm');
  await screen.findByText("That code doesn't match a farm.");
  process.env.EXPO_PUBLIC_SERVICE_HOST = 'http://localhost:1';
  await press('Join farm');
  await screen.findByText('No signal — will retry on the next save.');
});

test('a photo that is too large to back up is told of once, and doesn’t keep the phone on its farm for ever', async () => {
  const other = await createFarmBackup('Low Farm');
  await write((db) => removeMeta('farmCode', db));
  const farm = await createFarmBackup('Hill Farm');
  const photoUri = inDocuments('bills/1.jpg');
  await writeText(photoUri, 'large');
  await addReceipt({ supplier: 'Store', spentAt: '2027-01-01', photoUri });
  host.answers['/api/photo'] = new Refused(413);
  const told = () => shown.filter(({ title }) => title === 'A photo is too large to back up').length;
  render(<YourData />);
  await press('Join a different farm');
  await type('Farm code', other);
  answers.push('Stay here', 'Change farm');
  await press('Join');
  await screen.findByText(/^1 photo of your bills and receipts is too large to back up, and only on this phone.$/);
  expect([await getFarmCode(), told()]).toEqual([farm, 1]);

  await press('Join a different farm');
  await type('Farm code', other);
  await press('Join');
  await screen.findByText('Done.');
  expect([await getFarmCode(), told()]).toEqual([other, 1]);
});
