import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { centreOf, outerRing, parseGeometry, type Point } from '@/lib/store/land/outlines';
import { allScreensHere, appWithHost, goBack, phoneWithFarm, picture, press, shown, tab } from './app';
import { barriers } from './axe';
import { colourAt, spotOf, touchAt } from './mapTouch';
import { othersWrite } from './others';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 20 });
const app = appWithHost({ testHerd: () => farm });

const fields = farm.fields!.filter(({ kind }) => kind !== 'building') as {
  id: string;
  name: string;
  geometry: string;
}[];
const outlineOf = (name: string) => parseGeometry(fields.find((field) => field.name === name)!)!;
const middleOf = (name: string) => centreOf(outlineOf(name));
/** A point on each side, clear of the field's name. */
const hedgesOf = (name: string) => {
  const corners = outerRing(outlineOf(name));
  return corners.slice(1).map(([lng, lat], i): Point => {
    const [west, south] = corners[i]!;
    return [west + 0.2 * (lng - west), south + 0.2 * (lat - south)];
  });
};
const PICKED = [0xff, 0x5a, 0x1f];

async function openMap() {
  const page = await phoneWithFarm(app);
  await page.setViewportSize({ width: 360, height: 640 });
  await tab(page, 'Home');
  await press(page, 'Farm map');
  await shown(page, /^Made-up look/);
  return page;
}

async function look(page: Page, name: string) {
  await picture(page, `map-${name}`);
  expect(await barriers(page)).toEqual([]);
}

test('the map tells by colour who grazes where, what grows, what was done, what rests and what wants lime', async () => {
  const page = await openMap();
  await shown(page, 'Breeding');
  await look(page, 'stock');
  for (const [by, legend] of [
    ['Crop', /^Grass · \d+$/],
    ['Last job', /^Topped · \d+$/],
    ['Rest', /^Stock in · \d+$/],
    ['Lime', /^pH fine · \d+$/],
  ] as const) {
    await press(page, /^Colour the fields by/);
    if (by === 'Crop') await look(page, 'colours');
    await page.getByRole('button', { name: new RegExp(`^${by} W|^${by} The`) }).click();
    await shown(page, legend);
    await look(page, by.toLowerCase().replace(' ', '-'));
  }
  await page.reload();
  await shown(page, /^pH fine/); // the choice is kept
});

test('a field is picked on the map or in the list, and stands clear of what lies over the map', async () => {
  const page = await openMap();
  const [one, other] = fields.map(({ name }) => name).sort() as [string, string];
  await touchAt(page, middleOf(one));
  await page.getByRole('button', { name: `Open ${one}` }).waitFor();
  await look(page, 'field');
  for (const spot of hedgesOf(one)) await expect.poll(() => colourAt(page, spot)).toEqual(PICKED);
  await press(page, 'Fields');
  await look(page, 'fields');
  await page.getByRole('button', { name: new RegExp(`^${other}`) }).click();
  await page.getByRole('button', { name: `Open ${other}` }).waitFor();
  const isClear = async () => {
    const { x, y } = await spotOf(page, middleOf(other));
    return page.evaluate(([left, top]) => document.elementFromPoint(left!, top!)?.nodeName, [x, y]);
  };
  await expect.poll(isClear).toBe('CANVAS');
  await look(page, 'field-from-list');

  await othersWrite(app, page, 'fields', { ...farm.fields!.find(({ name }) => name === other)!, crop: 'Chicory' });
  await shown(page, /· Chicory$/);
  for (const panel of ['Stock', 'Jobs', 'More']) {
    await press(page, panel);
    await page.getByRole('heading', { name: panel }).waitFor();
    await look(page, panel.toLowerCase());
  }
  await press(page, /^Measure/);
  await page.waitForURL(/field-draw/);
  await goBack(page);
  await page.getByRole('heading', { name: 'More' }).waitFor();
  await press(page, 'Close');
  await press(page, /^Made-up look/);
  await shown(page, /from your map, the satellite/);
  await look(page, 'tovo');
});

test('satellite pictures lie under the fields, and Back closes the weather, not the map', async () => {
  const page = await openMap();
  await press(page, 'From space');
  await shown(page, /^Photo from space/);
  await look(page, 'space');
  await press(page, 'Greenness');
  await shown(page, /^Greenness ·/);
  await look(page, 'green');
  await press(page, /mm in the last 2 days/);
  await page.getByRole('dialog').waitFor(); // once it has slid up
  await shown(page, 'Next days');
  await look(page, 'weather');
  await page.goBack();
  await page.getByText('Next days').waitFor({ state: 'hidden' });
  await shown(page, /^Greenness ·/);
  await goBack(page);
  await press(page, 'Farm map');
});

test('the farm map for an assessor opens as a PDF', async () => {
  const page = await openMap();
  await press(page, 'More');
  const [pdf] = await Promise.all([page.context().waitForEvent('page'), press(page, /^Farm map PDF/)]);
  const reply = await fetch(pdf.url());
  expect(reply.headers.get('content-type')).toBe('application/pdf');
  await pdf.close();
  await page.getByText('Making it…').waitFor({ state: 'hidden' });
  await press(page, /^Save the map/);
  await shown(page, /^A browser can’t keep a map/);
});

test('without signal the map shows all that the phone knows', async () => {
  const page = await openMap();
  await allScreensHere(page);
  app.host = undefined;
  await page.reload();
  await shown(page, /mm in the last 2 days/);
  await shown(page, /^Made-up look/);
  await shown(page, 'Breeding');
  await press(page, 'From space');
  await shown(page, 'No clear picture yet');
  await press(page, 'OK');
  await press(page, 'Fields');
  await shown(page, / since \d+ \w+$/);
  await look(page, 'no-signal');
});

test('a farm without fields is led to bringing them in', async () => {
  app.service.testHerd = undefined;
  const page = await app.open('/map');
  await shown(page, 'Put your farm on the map');
  await look(page, 'empty');
  await press(page, 'Bring in my fields');
  await page.waitForURL(/field-import/);
});
