import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { farmOf } from '@/dev/host/parcels';
import { herdFile } from '@/dev/host/register';
import { todayIso } from '@/lib/base/days';
import { centreOf, type Point } from '@/lib/store/land/outlines';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  goBack,
  partnerPhone,
  picture,
  press,
  recordOf,
  shown,
  shownExactly,
  tab,
} from './app';
import { barriers } from './axe';
import { touchAt } from './mapTouch';

const app = appWithHost();

/** In the middle of a field. */
const HERE = centreOf(farmOf('106123456').find(({ areaHa }) => areaHa! > 3)!.geometry);
const at = (east: number, north: number): Point => [HERE[0] + east / 1000, HERE[1] + north / 1000];

const cow = { sex: 'female', breed: 'Limousin', dob: '2022-04-02', damTag: 'UK349217500001' } as const;
const steer = { sex: 'male', breed: 'Limousin', dob: '2025-03-01', arrivedOn: '2026-01-10' } as const;
const CATTLE = [
  ...['UK349217100128', 'UK349217200129', 'UK349217300130'].map((tag) => animal({ ...cow, tag })),
  animal({ ...steer, tag: 'UK349217400131' }),
];

async function look(page: Page, name: string) {
  await page.waitForTimeout(700); // until the map has moved
  await picture(page, `first-day-${name}`);
  expect(await barriers(page)).toEqual([]);
}

async function importHerd(page: Page) {
  await tab(page, 'Livestock');
  await look(page, 'empty');
  await press(page, 'Import your herd');
  const file = join(tmpdir(), `first-day-${process.pid}.csv`);
  writeFileSync(file, herdFile(CATTLE, todayIso()));
  const picker = page.waitForEvent('filechooser');
  await press(page, 'Choose herd file');
  await (await picker).setFiles(file);
  await press(page, 'Add 4 to the register');
  await press(page, 'Done');
  await shown(page, '4 cattle');
  await look(page, 'herd');
}

async function drawField(page: Page) {
  await tab(page, 'Home');
  await press(page, 'Farm map');
  await look(page, 'no-fields');
  await press(page, 'Pick a field on the map');
  await look(page, 'pick');
  await touchAt(page, HERE);
  await press(page, 'OK'); // its outline doesn't come without signal
  for (const corner of [at(-1, -1), at(1, -1), at(1, 1), at(-1, 1)]) await touchAt(page, corner);
  await press(page, 'Next');
  await press(page, 'Looks right');
  await page.getByLabel("What's the field called?").fill('Top Field');
  await press(page, 'Save the field');
  await shown(page, 'Move stock here');
  await goBack(page);
}

async function recordBirth(page: Page) {
  await recordOf(page, /^Birth Passport/);
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Type her number or scan her passport');
  await page.getByLabel("Dam's tag").fill('0128');
  await press(page, 'Mother UK 349217 100128');
  await press(page, 'Next');
  await press(page, 'Limousin');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await press(page, 'Save — done');
  await press(page, 'Not now');
}

async function vaccinateAll(page: Page) {
  await press(page, /^Treatment/);
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  await page.getByLabel('Type the tag number').fill('349217');
  await press(page, 'Select all 5 showing');
  await press(page, 'Next');
  await page.getByLabel('Product').fill('Covexin 10');
  await page.getByLabel('Batch number').fill('b1');
  await press(page, 'Next');
  await page.getByLabel('Meat withdrawal, days').fill('0');
  await press(page, 'Next');
  await page.getByLabel('Lasts for, weeks (optional)').fill('1');
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Save — into the medicine book');
}

test('a new farm without signal has its herd, a field with stock in it, a calf and a treatment, and its second phone too', async () => {
  const [longitude, latitude] = HERE;
  const page = await app.open('/', {
    context: { geolocation: { longitude, latitude }, permissions: ['geolocation', 'notifications'] },
  });
  await allScreensHere(page);
  await cutSignal(page);
  await importHerd(page);
  await drawField(page);
  await press(page, 'Stock');
  await press(page, /^Store cattle/);
  await look(page, 'move');
  await touchAt(page, HERE);
  await press(page, 'Move them into Top Field');
  await goBack(page);
  await recordBirth(page);
  await vaccinateAll(page);

  await tab(page, 'Home');
  await look(page, 'home');
  expect(await page.getByText(/to tell BCMS/).count()).toBe(0);
  await press(page, /^5 animals.* due again/);
  await shown(page, '5 picked');
  await look(page, 'again');
  await goBack(page);
  await goBack(page);

  await cutSignal(page, false);
  await tab(page, 'More');
  await press(page, /^Your data/);
  await press(page, 'Turn on cloud backup');
  await shownExactly(page, 'Done.');
  const partner = await partnerPhone(app);
  await partner.goto('/');
  await shown(partner, /^5 animals/);
  await press(partner, 'Farm map');
  await press(partner, 'Stock');
  await partner.getByRole('button', { name: /^Breeding.*Top Field/ }).waitFor();
  await look(partner, 'partner');
});
