import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { map } from '@/lib/device/MapView.node';
import { shared } from '@/lib/device/share.node';
import { takeHandOff } from '@/lib/land/fence/fence';
import { saveField } from '@/lib/store/land/fields';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import Fence from '@/routes/fence';
import { params, press, router } from './setup';

freshFarm();

/** A field of 100 m by 100 m. */
const SQUARE: Point[] = [
  [-2.4, 52],
  [-2.4 + 100 / 68_460, 52],
  [-2.4 + 100 / 68_460, 52 + 100 / 111_195],
  [-2.4, 52 + 100 / 111_195],
];
const geometry = JSON.stringify(polygonOf(SQUARE));

beforeEach(async () => {
  map.front = {};
  map.under = {};
  shared.length = 0;
  await saveField({ id: 'top', name: 'Top', geometry });
  await saveField({ id: 'low', name: 'Low', geometry });
});

const says = (text: string | RegExp) => screen.findByText(text);

/** Taps on the map, where these things lie. */
async function tap(under: typeof map.under, at: Point = [0, 0]) {
  await expect.poll(() => !!map.front.onPress).toBe(true);
  await act(async () => {
    map.under = under;
    map.press(at);
    await new Promise((next) => setTimeout(next));
  });
}
const tapSide = (key: string) => tap({ 'lines-halo': [{ properties: { key } } as never] });
const tapField = (id: string) => tap({ 'fields-fill': [{ properties: { id } } as never] });

test('sides are tapped on and off; the list goes to the merchant, and the plan on to a new job', async () => {
  params.field = 'top';
  render(<Fence />);
  await says('Tap the sides being fenced');
  await tapSide('top:0');
  await tapSide('top:1');
  await says(/^2 sides · 200 m/);
  await saveField({ id: 'top', notes: 'From another phone' });
  await tapSide('top:0');
  await says(/^1 side · 100 m/);
  await press('Whole field');
  await press('2.5 m');
  await press('Post and rail');
  await says('Post and rail · stakes every 1.8 m');
  expect(screen.queryByText('2.5 m')).toBeNull();

  await press('Send the list to the merchant');
  await expect.poll(() => shared).toHaveLength(1);
  expect(shared[0]?.message).toMatch(
    /^Fencing materials for Top:\nPost and rail · 400 m \(437 yd\) · stakes every 1.8 m\n/,
  );
  await press('Send a fencer the job');
  expect(router.push).toHaveBeenCalledWith({ pathname: '/field-job', params: { fields: 'top', task: 'fencing' } });
  const plan = takeHandOff();
  expect(plan?.fieldIds).toEqual(['top']);
  expect(plan?.lines).toHaveLength(4);

  await tapField('low');
  await says('Tap the sides being fenced');
});

test('a field in two pieces is fenced round both, and each has sides to tap', async () => {
  const far = SQUARE.map(([lng, lat]): Point => [lng + 0.01, lat]);
  const pieces = [SQUARE, far].map((corners) => polygonOf(corners).coordinates);
  await saveField({ id: 'two', name: 'Two', geometry: JSON.stringify({ type: 'MultiPolygon', coordinates: pieces }) });
  params.field = 'two';
  render(<Fence />);
  await press('Whole field');
  await says(/^8 sides · 800 m/);
  await press('Clear');
  await tapSide('two:1:0');
  await says(/^1 side · 100 m/);
});

test('a new line is kept while a field is looked at, and goes back to the job that asked for it', async () => {
  await saveField({ id: 'bare', name: 'Not on the map yet' });
  Object.assign(params, { field: 'bare', back: '1' });
  render(<Fence />);
  await says('Tap the field you’re fencing');
  await press('A new line');
  await tap({}, [0, 10]);
  await says('Tap along where the fence will go');
  await tap({}, [0, 50]);
  const [length] = await screen.findAllByText(/^\d+ m \(/); // over the map, and over the list
  await press('Sides of a field');
  await tapField('low');
  await says('Tap the sides being fenced');
  await press('A new line');
  expect(await screen.findAllByText(length!.textContent!)).toHaveLength(2);
  await press('Undo');
  await says('Tap along where the fence will go');
  await tap({}, [0, 90]); // in the same place it might be taken for a double tap
  await press('Use this for the job');
  expect(router.back).toHaveBeenCalledTimes(1);
  expect(takeHandOff()).toMatchObject({
    fieldIds: [],
    lines: [
      [
        [0, 10],
        [0, 90],
      ],
    ],
  });
});
