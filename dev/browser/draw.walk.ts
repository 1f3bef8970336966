import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { farmOf } from '@/dev/host/parcels';
import { centreOf, type Point } from '@/lib/store/land/outlines';
import { appWithHost, cutSignal, goBack, picture, press, shown, shownExactly } from './app';
import { barriers } from './axe';
import { dragFrom, pinch, touchAt, zoomOf } from './mapTouch';

const app = appWithHost();

const parcel = farmOf('106123456').find(({ areaHa }) => areaHa! > 3)!;
const HERE = centreOf(parcel.geometry);
const at = (east: number, north: number): Point => [HERE[0] + east / 1000, HERE[1] + north / 1000];

/** A farmer who stands in that field, with nothing on the map yet. */
async function phoneInField(viewport = { width: 390, height: 844 }) {
  const [longitude, latitude] = HERE;
  const page = await app.open('/', {
    context: { viewport, geolocation: { longitude, latitude }, permissions: ['geolocation', 'notifications'] },
  });
  await page.goto('/field-add');
  await shown(page, 'Bring in my fields');
  return page;
}

async function look(page: Page, name: string) {
  await page.waitForTimeout(700); // until the map has moved
  await picture(page, `draw-${name}`);
  expect(await barriers(page)).toEqual([]);
}

test('a field is tapped corner by corner without signal, adjusted, named, and redrawn later', async () => {
  const page = await phoneInField();
  await look(page, 'ways');
  await press(page, /^Pick it on the map/);
  await shown(page, 'Tap inside the field');
  await expect.poll(() => zoomOf(page)).toBe(15.5);
  await look(page, 'pick');
  await cutSignal(page);
  await touchAt(page, HERE);
  await shown(page, 'No signal? Tap its corners instead.');
  await look(page, 'no-signal');
  await press(page, 'OK');

  // A map that is panned between two taps, or touched with two fingers, gets no corner for it.
  await touchAt(page, at(-1, -1));
  await touchAt(page, at(1, -1));
  await dragFrom(page, at(0, 0), at(0.5, -0.5));
  await pinch(page, at(0, 0), 0);
  await page.waitForTimeout(500);
  await shown(page, /2 so far$/);
  await look(page, 'corners');
  await touchAt(page, at(1, 1));
  await touchAt(page, at(-1, 1));
  await touchAt(page, at(-1.5, 0));
  await press(page, 'Undo');
  await press(page, 'Next');
  const main = page.getByText(/^Drag a corner to fit · /);
  const size = await main.textContent();
  await look(page, 'adjust');

  await dragFrom(page, at(1, 1), at(0.6, 0.5));
  await look(page, 'dragged');
  const smaller = await main.textContent();
  expect(smaller).not.toBe(size);
  await dragFrom(page, at(0, -1), at(0, -0.6));
  await expect.poll(() => main.textContent()).not.toBe(smaller);
  await look(page, 'pulled');
  await press(page, 'Undo');
  await shown(page, smaller!);
  await press(page, 'Move the map');
  await dragFrom(page, at(0, 0), at(-0.5, 0));
  await look(page, 'moving');
  await press(page, 'Move corners');
  await shown(page, smaller!);

  await press(page, 'Looks right');
  await page.getByLabel("What's the field called?").and(page.locator(':focus')).waitFor();
  await look(page, 'name');
  await page.goBack();
  await shown(page, smaller!);
  await press(page, 'Looks right');
  await page.getByLabel("What's the field called?").fill('Top Field');
  await press(page, 'Hay');
  await press(page, 'Save the field');
  await page.waitForURL(/\/field\?id=/);
  await look(page, 'saved');

  await press(page, 'Change outline');
  await shown(page, smaller!);
  await look(page, 'again');
  await dragFrom(page, at(0.6, 0.5), at(1, 1));
  for (const back of [goBack, () => page.goBack()]) {
    await back(page);
    await shown(page, 'What you drew here would be lost.');
    await look(page, 'unsaved');
    await press(page, 'Stay');
  }
  await press(page, 'Save');
  await shownExactly(page, size!.replace('Drag a corner to fit · ', ''));
  await goBack(page);
  await shown(page, 'Pick it on the map');
});

test('a tap fetches a field’s outline; its gate and its stream are marked, and a distance measured', async () => {
  const page = await phoneInField({ width: 360, height: 640 });
  await press(page, /^Pick it on the map/);
  await shown(page, 'Tap inside the field');
  await expect.poll(() => zoomOf(page)).toBe(15.5);
  await look(page, 'small-pick'); // by now the map hears taps
  await touchAt(page, HERE);
  await shown(page, /^Outline from Fields of The World/);
  await look(page, 'small-found');
  await press(page, 'Pick a different field');
  await touchAt(page, HERE);
  await shown(page, /^Outline from Fields of The World/);
  await page.waitForTimeout(700);
  await press(page, 'Looks right');
  await page.setViewportSize({ width: 360, height: 380 }); // as the keyboard leaves it
  await look(page, 'small-name');
  await page.setViewportSize({ width: 360, height: 640 });
  await page.getByLabel("What's the field called?").fill('River Field');
  await press(page, 'Save the field');

  await press(page, 'Show where the gate is');
  await shown(page, 'Tap where the gate is');
  await page.waitForTimeout(1000);
  await touchAt(page, at(0, 1));
  await press(page, 'Clear');
  await press(page, 'Save');
  await touchAt(page, at(0.2, 0));
  await look(page, 'gate');
  await press(page, 'Save');
  await page.getByRole('button', { name: 'Move the gate' }).waitFor();

  await press(page, '+ Stream or ditch');
  await press(page, 'Mark on map: Stream or ditch');
  await shown(page, 'Tap along the stream or ditch');
  await page.waitForTimeout(1000);
  await touchAt(page, at(-0.8, -0.5));
  await press(page, 'Save');
  await shown(page, 'Tap at least two points along it');
  await press(page, 'OK');
  await touchAt(page, at(0, -0.3));
  await touchAt(page, at(0.8, -0.5));
  await look(page, 'stream');
  await press(page, 'Save');
  await page.getByRole('button', { name: 'Move: Stream or ditch' }).waitFor();
  await look(page, 'marked');

  await page.goto('/field-draw?mode=line');
  await shown(page, 'Tap along the hedge or fence');
  await touchAt(page, at(0, 0));
  await touchAt(page, at(0, 0.8993));
  await shown(page, '100 m (109 yd)');
  await look(page, 'measure');
  await press(page, 'Done');
});

test('a shed whose outline the map doesn’t know is tapped, with large letters too', async () => {
  const page = await phoneInField({ width: 360, height: 640 });
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await look(page, 'large-ways');
  await press(page, /^Add a shed, yard or store/);
  await shown(page, 'Tap the shed or store');
  await expect.poll(() => zoomOf(page)).toBe(15.5);
  await look(page, 'large-pick');
  await dragFrom(page, at(0, -0.8), at(0, -1.8)); // out from under the banner
  await touchAt(page, HERE);
  await shown(page, 'No outline for that building');
  await press(page, 'OK');
  for (const corner of [at(-0.5, -0.5), at(0.5, -0.5), at(0.5, 0)]) await touchAt(page, corner);
  await look(page, 'large-corners');
  await press(page, 'Next');
  await look(page, 'large-adjust');
  await press(page, 'Looks right');
  await look(page, 'large-name');
  await page.getByLabel('What do you call it?').fill('Top Store');
  await press(page, 'Slurry store');
  await page.getByLabel('How much it holds (m³)').fill('1,200');
  await look(page, 'large-holds');
  await press(page, 'Save it');
  await page.waitForURL(/\/building\?id=/);
  await look(page, 'large-saved');
});
