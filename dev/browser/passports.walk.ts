import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { MAX_UPLOAD } from '@/lib/link/papers/readPaper';
import { appWithHost, cutSignal, phoneWithFarm, picture, press } from './app';
import { passportPhoto, photographPassports } from './passportPhoto';

const farm = makeTestHerd({ today: todayIso(), cattle: 20 });
const app = appWithHost({ testHerd: () => farm });
const [cow] = farm.animals!.filter(({ status, species }) => status === 'on_farm' && species === 'cattle');

test('an animal is picked by a photo of its passport, however large that is', async () => {
  const page = await phoneWithFarm(app);
  const photo = await passportPhoto(page, [cow!.tag as string, 'UK111111100001']);
  // A phone's photo is of many megabytes: here it's as many that mean nothing, after the picture's end.
  const large = { ...photo, buffer: Buffer.concat([photo.buffer, Buffer.alloc(MAX_UPLOAD)]) };
  await page.goto('/new/death');
  await press(page, 'Type the number or scan the passport');
  await photographPassports(page, large);
  await page.getByRole('dialog', { name: 'Read the passports' }).waitFor();
  await page.getByText('Picked 1 animal. 1 tag is not on your farm yet: UK111111100001.').waitFor();
  await picture(page, 'passports');
  await press(page, 'OK');
  await page.getByText('Picked — check these').waitFor();

  await cutSignal(page);
  await photographPassports(page, photo);
  await page.getByText(/^No signal — reading passports needs a bar or two/).waitFor();
  await press(page, 'OK');
  expect(await page.getByText('Picked — check these').isVisible()).toBe(true);
});
