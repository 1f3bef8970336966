import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import { allScreensHere, appWithHost, goBack, picture, press, shown } from './app';
import { barriers } from './axe';
import { drawnBy, lookAt, spotOf, touchAt } from './mapTouch';

const HERE: Point = [-2.5, 52.5];
const UP_M = 1 / 111_319.49; // a metre northwards, in degrees
const at = (eastM: number, northM: number): Point => [
  HERE[0] + (eastM * UP_M) / Math.cos((52.5 * Math.PI) / 180),
  HERE[1] + northM * UP_M,
];

/** Fields of 200 by 200 m side by side; a brook runs through the first from west to east, a spring rises in the second. */
const field = (name: string, eastM: number, more: object = {}) => ({
  id: `test-${name}`,
  name,
  landUse: 'grazing',
  geometry: JSON.stringify(polygonOf([at(eastM, 0), at(eastM + 200, 0), at(eastM + 200, 200), at(eastM, 200)])),
  createdAt: '2026-01-01T08:00:00.000Z',
  ...more,
});
const SPRING = at(310, 30);
const fields = [
  field('Brook Field', 0, {
    hazards: JSON.stringify([{ kind: 'water', label: 'Brook', line: [at(10, 30), at(190, 30)] }]),
  }),
  field('Spring Field', 210, { hazards: JSON.stringify([{ kind: 'source', label: 'Spring', at: SPRING }]) }),
];

const app = appWithHost({ testHerd: () => ({ fields }) });

/** A phone at Home, which has drawn its fields. */
async function phoneWithFields() {
  const page = await app.open();
  await mapOn(page);
  return page;
}
const mapOn = (page: Page) => page.locator('.maplibregl-canvas').waitFor();

test('what nothing may be spread near is as wide on the map as on the ground, also where its middle is out of sight', async () => {
  const page = await phoneWithFields();
  await page.goto('/map');
  await mapOn(page);
  const isZone = async (layer: string, place: Point) => (await drawnBy(page, layer, place)).length > 0;
  for (const zoom of [16, 19]) {
    await lookAt(page, at(100, 35), zoom);
    await picture(page, `map-brook-${zoom}`);
    for (const [northM, within] of [
      [39, true],
      [41, false],
      [21, true],
      [19, false],
    ] as const)
      expect([zoom, northM, await isZone('hz-zone-line', at(100, northM))]).toEqual([zoom, northM, within]);
  }
  await lookAt(page, at(310, 80), 19);
  await picture(page, 'map-spring-edge');
  expect(await isZone('hz-zone-point', at(310, 79))).toBe(true);
  expect(await isZone('hz-zone-point', at(310, 81))).toBe(false);
});

test('names stand where there is room for them, and a tap opens the field', async () => {
  const page = await phoneWithFields();
  expect(await barriers(page)).toEqual([]);
  await page.goto('/map');
  await mapOn(page);
  const names = async () =>
    (await drawnBy(page, 'labels-text')).map((label) => (label as { name: string }).name).sort();
  await lookAt(page, at(200, 100), 15.4);
  await picture(page, 'map-far');
  expect(await names()).toEqual([]);
  await lookAt(page, at(200, 100), 16);
  await expect.poll(names).toEqual(['Brook Field', 'Spring Field']);
  await picture(page, 'map-near');
  await touchAt(page, at(250, 150));
  await shown(page, 'Spring Field');
});

test('without signal the ground is plain, and the map comes with the signal', async () => {
  const page = await phoneWithFields();
  await allScreensHere(page);
  await page.route(/MapCanvas-/, (route) => route.abort());
  await page.goto('/map');
  await press(page, 'More');
  await picture(page, 'map-no-signal');
  await page.unroute(/MapCanvas-/);
  await mapOn(page);
});

test('the small map on Home shows the whole farm, also if it was drawn while another screen was in front', async () => {
  const page = await phoneWithFields();
  await page.goto('/');
  await press(page, 'Farm map');
  await expect.poll(() => page.locator('.maplibregl-canvas').count()).toBe(2);
  await page.waitForTimeout(1000); // it goes to the fields a moment after it is drawn
  await goBack(page);
  const card = (await page.getByRole('button', { name: 'Farm map' }).boundingBox())!; // the map’s tabs may not be gone yet
  await expect.poll(async () => (await spotOf(page, at(0, 0))).x).toBeGreaterThan(card.x);
  expect((await spotOf(page, at(410, 0))).x).toBeLessThan(card.x + card.width);
  await picture(page, 'map-home');
});
