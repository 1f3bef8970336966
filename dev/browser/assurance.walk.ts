import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import { allScreensHere, appWithHost, cutSignal, goBack, phoneWithFarm, picture, press, tab } from './app';
import { barriers } from './axe';

// The records that an assurance assessor asks for: how they stand, and each as a table.

const app = appWithHost();
const today = todayIso();

/** A farm whose records have a gap of each kind. */
function farmWithGaps() {
  const farm = makeTestHerd({ today, cattle: 60 });
  const cow = farm.animals!.find(({ femaleType, status }) => femaleType === 'cow' && status === 'on_farm')!;
  farm.treatments![0]!.reason = null;
  Object.assign(cow, { status: 'dead', dob: addDays(today, -2500) });
  farm.reports!.push({
    id: 'test-death',
    animalId: cow.id!,
    animalTag: cow.tag!,
    kind: 'death',
    happenedAt: today,
    dueDate: addDays(today, 7),
    createdAt: new Date().toISOString(),
  });
  const seed = farm.crop_inputs!.find(({ kind }) => kind === 'seed')!;
  farm.crop_inputs!.push({ ...seed, id: 'test-emailed', confirmed: 0 });
  farm.crop_inputs!.push({
    ...seed,
    id: 'test-bare',
    product: 'Grass ley',
    purchasedAt: today,
    batch: null,
    variety: null,
  });
  return farm;
}

const narrow = (page: Page) => page.setViewportSize({ width: 360, height: 740 });
const enlarge = (page: Page) => page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
const onPaper = (page: Page, text: string) =>
  page.frameLocator('#printed-page').getByText(text).first().waitFor({ state: 'attached' });
const seen = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).first().waitFor();

test('an empty farm has ten empty records, and each says so', async () => {
  const page = await app.open();
  await tab(page, 'More');
  await press(page, /^Red Tractor records/);
  await page.getByRole('button', { name: /^Holding Register, 0/ }).waitFor();
  await seen(page, 'entries on file, nothing sent anywhere — you show them when asked');
  await picture(page, 'records-empty');
  await press(page, /^Visitor Book, 0/);
  await seen(page, 'Nothing recorded yet.');
  await picture(page, 'record-empty');
});

test('gaps are counted, led to and shown in amber; a crop input opens to be put right', async () => {
  app.service.testHerd = farmWithGaps;
  const page = await phoneWithFarm(app);
  await tab(page, 'More');
  await press(page, /^Red Tractor records/);
  await seen(page, 'gaps an assessor would pick up');
  await seen(page, '1 over 48 months with no collector recorded');
  await seen(page, '1 seed, fertiliser or spray line on emailed bills to check ›');
  await picture(page, 'records');
  await narrow(page);
  for (const [i, heading] of ['Fallen Stock Record', 'Keep them right', /required columns/].entries()) {
    await page.getByText(heading).last().scrollIntoViewIfNeeded();
    await picture(page, `records-narrow-${i}`);
  }
  expect(await barriers(page)).toEqual([]);

  await press(page, /^Seed Purchase Record, /);
  await seen(page, /entries · 2 things still to fill in$/);
  await picture(page, 'record-seed');
  expect(await barriers(page)).toEqual([]);
  await press(page, 'Grass ley');
  await page.waitForURL(/crop-input\?edit=test-bare$/);
  await goBack(page);
  await goBack(page);
  await enlarge(page);
  await picture(page, 'records-large');
});

test('without signal a record is read and goes on paper, and a gap is filled from the hub', async () => {
  app.service.testHerd = farmWithGaps;
  const page = await phoneWithFarm(app);
  await allScreensHere(page);
  await cutSignal(page);
  await tab(page, 'More');
  await press(page, /^Red Tractor records/);
  await press(page, 'View Fallen Stock Record');
  await onPaper(page, 'YES — BSE sampling');
  await press(page, /^Medicine Administration Record, /);
  await seen(page, / entries · 1 thing still to fill in$/);
  await picture(page, 'record-medicines');
  await press(page, 'Print');
  await onPaper(page, 'Length of withdrawal period');
  await goBack(page);

  await seen(page, '3');
  await press(page, /^Add a collector's document/);
  await page.getByLabel('Collector', { exact: true }).fill('Marches Fallen Stock');
  await press(page, /^Save/);
  await seen(page, '1 death with no paperwork yet');
  await seen(page, '2');
});
