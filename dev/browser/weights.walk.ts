import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, goBack, phoneWithFarm, picture, press, shown } from './app';
import { barriers } from './axe';
import { bringIn } from './scale';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

test('weights go to a spreadsheet, and a weigh head’s session comes in', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/weights?herd=beef');
  await shown(page, 'Average daily gain');
  const spreadsheet = page.waitForEvent('download');
  await press(page, 'Spreadsheet');
  const weights = await spreadsheet;
  expect(weights.suggestedFilename()).toBe(`Weights ${todayIso()}.csv`);

  const tags = farm.animals!.filter(({ status, species }) => status === 'on_farm' && species === 'cattle');
  const session = [
    'Tag;Weight;Date',
    ...tags.slice(0, 3).map(({ tag }, i) => `${tag};${700 + i},5;${i ? todayIso() : ''}`),
  ];
  await bringIn(page, ...session, 'UK341234999999;400;');
  await shown(page, '3 weights to add');
  await picture(page, 'weights-asked');
  await press(page, 'Add 3');
  await press(page, 'Heaviest');
  await shown(page, /^70\d\.5kg/);
  for (const width of [390, 360]) {
    await page.setViewportSize({ width, height: 780 });
    await picture(page, `weights-${width}`);
  }
  expect(await barriers(page)).toEqual([]);
  await page
    .getByRole('button', { name: /70\d\.5kg/ })
    .first()
    .click();
  await shown(page, 'kg/day');
  await goBack(page);
  await shown(page, 'Average daily gain');
});
