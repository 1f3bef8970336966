import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import type { FieldRecord } from '@/lib/store/land/fields';
import { centreOf, cornersOf, parseGeometry, type Point } from '@/lib/store/land/outlines';
import { appWithHost, goBack, phoneWithFarm, picture, press, shown } from './app';
import { touchAt } from './mapTouch';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

const [field, neighbour] = farm.fields as [FieldRecord, FieldRecord];
const corners = cornersOf(parseGeometry(field)!);
const middleOf = ([fromLng, fromLat]: Point, [toLng, toLat]: Point): Point => [
  (fromLng + toLng) / 2,
  (fromLat + toLat) / 2,
];
/** A finger on one of the field's four sides. */
const touchSide = (page: Page, side: number) =>
  touchAt(page, middleOf(corners[side]!, corners[(side + 1) % corners.length]!));

test('the sides of a field are fenced, the list goes to the merchant, and a fencer gets a new line in their place', async () => {
  const page = await phoneWithFarm(app);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto(`/field?id=${field.id}`);
  await press(page, "Fence it — what's needed");
  await shown(page, 'Tap the sides being fenced');
  await page.waitForTimeout(500); // the map moves to the field
  await touchSide(page, 0);
  await shown(page, /^1 side · /);
  await touchSide(page, 1);
  await shown(page, /^2 sides · /);
  await touchSide(page, 0);
  await shown(page, /^1 side · /);
  await picture(page, 'fence-sides');
  await press(page, 'Whole field');
  await press(page, '1');
  await shown(page, '12 ft gates');
  await picture(page, 'fence-list');
  await press(page, 'Send the list to the merchant');
  await shown(page, 'Copied');
  const list = await page.evaluate(() => navigator.clipboard.readText());
  expect(list).toMatch(
    new RegExp(`^Fencing materials for ${field.name}:\nStock netting \\+ 1 barb · \\d+ m .* · 1 gateway`),
  );
  await press(page, 'OK');

  await press(page, 'Send a fencer the job');
  await shown(page, 'Who’s doing it?');
  await press(page, 'Back');
  await shown(page, /· 1 gateway ·/);
  await picture(page, 'fence-job');
  await press(page, 'Change the fence ›');
  await shown(page, 'Tap the sides being fenced');
  await press(page, 'A new line');
  for (const point of [corners[0]!, centreOf(parseGeometry(field)!), centreOf(parseGeometry(neighbour)!)])
    await touchAt(page, point);
  await press(page, 'Electric, 2 strand');
  await shown(page, 'Energiser');
  await picture(page, 'fence-line');
  await press(page, 'Use this for the job');
  await shown(page, /^Electric, 2 strand · \d+ m/);
  await picture(page, 'fence-changed');

  await press(page, 'Back');
  await shown(page, 'Which fields?');
  await goBack(page);
  await shown(page, /^4 sides · /);
  await goBack(page);
  await shown(page, 'Change outline');
});

test('a field that a lane cuts in two is fenced round both pieces', async () => {
  const pieces = [field, neighbour].map((one) => parseGeometry(one)!.coordinates);
  const both = {
    ...field,
    id: 'test-both',
    name: 'Both Sides',
    geometry: JSON.stringify({ type: 'MultiPolygon', coordinates: pieces }),
  };
  app.service.testHerd = () => ({ ...farm, fields: [both] });
  const page = await phoneWithFarm(app);
  await page.goto('/fence?field=test-both');
  await press(page, 'Whole field');
  await shown(page, /^8 sides · /);
  await page.waitForTimeout(500);
  await touchSide(page, 0);
  await shown(page, /^7 sides · /);
  await touchAt(page, middleOf(...(cornersOf(parseGeometry(neighbour)!).slice(0, 2) as [Point, Point])));
  await shown(page, /^6 sides · /);
  await picture(page, 'fence-two-pieces');
});
