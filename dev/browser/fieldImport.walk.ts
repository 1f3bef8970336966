import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { farmOf } from '@/dev/host/parcels';
import { centreOf } from '@/lib/store/land/outlines';
import { appWithHost, cutSignal, goBack, picture, press, shown, shownExactly } from './app';
import { barriers } from './axe';
import { touchAt } from './mapTouch';

const app = appWithHost();
const SBI = '106 123 456';
const parcels = farmOf(SBI.replaceAll(' ', ''));
const large = parcels.filter(({ areaHa }) => areaHa! >= 0.2).length;

async function look(page: Page, name: string) {
  await page.waitForTimeout(300);
  await picture(page, `field-import-${name}`);
  expect(await barriers(page)).toEqual([]);
}

test('English fields come by the farm’s number, are ticked on the map and named in the list, and come only once', async () => {
  const page = await app.open('/');
  await page.goto('/field-import');
  await page.getByRole('textbox', { name: 'SBI' }).fill(SBI);
  await cutSignal(page);
  await press(page, 'Find my fields');
  await shown(page, 'No signal. Try again when you have some.');
  await press(page, 'OK');
  await cutSignal(page, false);
  await look(page, 'sbi');
  await press(page, 'Find my fields');

  await shown(page, `${large} of ${parcels.length} ticked`);
  await page.waitForTimeout(1200); // until the map has gone to the fields
  await look(page, 'parcels');
  await touchAt(page, centreOf(parcels[1]!.geometry));
  await shown(page, `${large - 1} of ${parcels.length} ticked`);

  await page.getByRole('textbox', { name: parcels[0]!.ref }).tap();
  await page.setViewportSize({ width: 390, height: 500 }); // as the keyboard leaves it
  await page.keyboard.type('Top Field');
  await page.waitForTimeout(700);
  await look(page, 'keyboard');
  await page.setViewportSize({ width: 390, height: 844 });
  await goBack(page);
  await shown(page, 'What you typed here would be lost.');
  await press(page, 'Stay');
  await press(page, `Add ${large - 1} fields`);
  await page.waitForURL('/map');

  await page.goto('/field-import');
  await page.getByRole('textbox', { name: 'SBI' }).fill(SBI);
  await press(page, 'Find my fields');
  await shown(page, `1 of ${parcels.length - large + 1} ticked`);
});

test('fields come from a file too, on a small phone with large letters', async () => {
  const page = await app.open('/', { context: { viewport: { width: 360, height: 640 } } });
  await page.goto('/field-import');
  await press(page, 'Wales, Scotland, NI or a file');
  await press(page, 'Scotland');
  await look(page, 'file');
  const file = join(tmpdir(), `fields-${process.pid}.geojson`);
  const write = (hasRefs: boolean) => {
    const features = parcels.slice(0, 9).map(({ geometry, ref }, i) => ({
      type: 'Feature',
      geometry,
      properties: { name: i ? '' : 'Top Field', ref: hasRefs ? ref : undefined },
    }));
    writeFileSync(file, JSON.stringify({ type: 'FeatureCollection', features }));
  };
  write(true);
  const pick = async () => {
    const picker = page.waitForEvent('filechooser');
    await press(page, 'Pick the file');
    await (await picker).setFiles(file);
  };
  await pick();
  await page.waitForTimeout(1200);
  await look(page, 'small');
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await look(page, 'large-text');
  for (const box of await page.getByRole('checkbox', { checked: false }).all()) await box.tap();
  await press(page, 'Add 9 fields');
  await page.waitForURL('/map');
  await page.goto('/field-import');
  await press(page, 'Wales, Scotland, NI or a file');
  await pick();
  await shown(page, 'Every field in there is already on your map.');
  await look(page, 'all-in');
  await press(page, 'OK');

  // Without references the same land is told by where it lies.
  write(false);
  await pick();
  await shown(page, '0 of 9 ticked');
  await shownExactly(page, 'Already on your map: Top Field');
  await page.waitForTimeout(1200);
  await look(page, 'known');
  await press(page, 'Add 0 fields');
  await shown(page, 'Tick at least one field');
});
