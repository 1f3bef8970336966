import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  goBack,
  picture,
  press,
  recordOf,
  shown,
  shownExactly,
  tab,
} from './app';
import { barriers } from './axe';

const app = appWithHost();
const today = todayIso();
const createdAt = new Date().toISOString();
const sold = addDays(today, -4);

const animal = (id: string, tag: string, more = {}) => ({
  id: `test-${id}`,
  tag,
  species: 'cattle',
  sex: 'male',
  maleType: 'steer',
  status: 'dead',
  passportAppliedAt: today,
  createdAt,
  ...more,
});
const report = (id: string, animalTag: string, more = {}) => ({
  id,
  animalId: `test-${id}`,
  animalTag,
  kind: 'death',
  happenedAt: today,
  dueDate: addDays(today, 7),
  createdAt,
  ...more,
});

test('a sale and a death go to BCMS in one file, and the passport goes by post', async () => {
  app.service.testHerd = () => ({
    animals: [
      animal('steer', 'UK349217100001', { status: 'moved_off' }),
      animal('cow', 'UK 349217 200002'),
      animal('ewe', 'UK010844200001', { species: 'sheep' }),
      animal('calf', '', { damTag: 'UK349217200002', passportAppliedAt: null }),
    ],
    reports: [
      report('cow', 'UK 349217 200002'),
      report('ewe', 'UK010844200001'),
      report('calf', 'Untagged calf — dam UK349217200002'),
      report('steer', 'UK349217100001', {
        kind: 'movement_off',
        place: 'Hawes Mart',
        happenedAt: sold,
        dueDate: addDays(sold, 3),
      }),
    ],
  });
  const page = await app.open();
  await page.getByText(/^2 to tell BCMS — 1 already overdue/).waitFor();
  await allScreensHere(page);
  await cutSignal(page);
  await press(page, /^2 to tell BCMS/);
  await shown(page, '1 is already past the deadline. Late is still better than never.');
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'to-file');

  const download = page.waitForEvent('download');
  await press(page, 'Make the upload file — 2');
  const file = await download;
  const name = file.suggestedFilename();
  expect(name).toMatch(/^TVL-\d{4}-\d{4}\.csv$/);
  const [header, ...lines] = readFileSync(await file.path(), 'utf8').split('\r\n');
  expect(header).toBe(`${name.replace('.csv', '')},H,BEM,2${','.repeat(10)}`);
  expect(lines.map((line) => line.split(',').slice(2, 6).join(' '))).toEqual([
    '1 ET UK349217100001 3',
    '2 ET UK349217200002 7',
  ]);

  const copy = page.getByRole('button', { name: 'Copy', exact: true }).first();
  await copy.scrollIntoViewIfNeeded();
  await picture(page, 'to-file-list');
  await page.setViewportSize({ width: 360, height: 740 });
  await picture(page, 'to-file-narrow');
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await page.getByRole('button', { name: 'Open CTS Online' }).scrollIntoViewIfNeeded();
  await picture(page, 'to-file-large');
  await press(page, 'Mark all 2 as filed');
  await shown(page, 'Nothing owed to BCMS.');
  await picture(page, 'to-file-passport');
  await press(page, "I've posted it");
  await page.getByText('Passports to post back').waitFor({ state: 'hidden' });
  await picture(page, 'to-file-none');
  await goBack(page);
  await shown(page, 'Nothing needs you today.');
});

test('in Northern Ireland a sale is owed to NIFAIS, until the farmer has told them', async () => {
  const steer = animal('steer', 'UK934217100001', { status: 'on_farm', dob: addDays(today, -500) });
  app.service.testHerd = () => ({ animals: [steer] });
  const page = await app.open('/', { firstStart: true });
  await page.getByText('Northern Ireland').click();
  await press(page, 'Skip for now');
  await page.getByText('Test herd: made-up animals, never sent to NIFAIS').waitFor();
  await allScreensHere(page);
  await cutSignal(page);

  await recordOf(page, /^Movement/);
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByLabel('Where to').fill('Hawes Mart');
  await press(page, 'Next');
  await press(page, 'Type the tag number');
  await page.getByLabel('Type the tag number').fill('0001');
  await page.getByRole('checkbox').click();
  await picture(page, 'to-file-ni-pick');
  await press(page, 'Next');
  await press(page, 'Save — done');
  await shown(page, 'Report it to NIFAIS within 7 days.');
  await picture(page, 'to-file-ni-saved');
  await press(page, 'Done');

  await tab(page, 'Home');
  await picture(page, 'to-file-ni-home');
  await press(page, /^1 to tell NIFAIS — due on/);
  await shownExactly(page, 'Tell NIFAIS');
  await shown(page, 'Movements must reach NIFAIS within 7 days, deaths within 7.');
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'to-file-ni');
  await press(page, "I've filed this");
  await shown(page, 'Nothing owed to NIFAIS.');
  await picture(page, 'to-file-ni-none');
  await goBack(page);
  await shown(page, 'Nothing needs you today.');
});
