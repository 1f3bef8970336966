import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { map } from '@/lib/device/MapView.node';
import { getField, listFields, saveField } from '@/lib/store/land/fields';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import FieldDraw from '@/routes/field-draw';
import { asksToLeave, goBack, params, press, router, type } from './setup';

freshFarm();
const host = freshHost();

// This map's spots are its points: a finger is elsewhere only some degrees away.
const CORNERS: [Point, Point, Point] = [
  [0, 10],
  [40, 10],
  [40, 50],
];
const FAR: Point = [50, 60];

beforeEach(() => void (map.front = {}));

/** Taps on the map once it hears. */
async function tap(...points: Point[]) {
  await expect.poll(() => !!map.front.onFinger).toBe(true);
  await act(async () => {
    for (const point of points) {
      map.press(point);
      await new Promise((next) => setTimeout(next));
    }
  });
}

/** Drags one of three corners once the map shows them. */
async function drag(from: Point, to: Point) {
  await expect.poll(() => map.sources.draft?.features).toHaveLength(7); // with the middles, and the area itself
  await act(() => map.drag(from, to));
}

test('a field is tapped corner by corner, adjusted, named and saved once', async () => {
  render(<FieldDraw />);
  await press('Tap the corners myself');
  await tap(CORNERS[0], CORNERS[1], CORNERS[1]); // a double tap
  await screen.findByText('Tap each corner of the field · 2 so far');
  await press('Next');
  await expect.poll(() => asked.at(-1)?.title).toBe('Tap at least three corners');
  await tap(CORNERS[2]);
  await press('Next');
  await screen.findByText(/^Drag a corner to fit · /);
  const size = screen.getByText(/^Drag a corner to fit · /).textContent!;
  await drag(CORNERS[2], FAR);
  expect(screen.queryByText(size)).toBeNull();
  await press('Undo');
  await screen.findByText(size);
  await press('Looks right');
  await press('Save the field');
  await expect.poll(() => asked.at(-1)?.title).toBe('Give the field its name');

  await type("What's the field called?", 'Top');
  const save = await screen.findByRole('button', { name: 'Save the field' });
  save.click();
  save.click();
  await expect.poll(() => router.replace.mock.calls).toHaveLength(1);
  save.click();
  const [field, ...others] = await listFields();
  expect(others).toEqual([]);
  expect(field).toMatchObject({ name: 'Top', source: 'drawn', geometry: JSON.stringify(polygonOf(CORNERS)) });
  expect(router.replace).toHaveBeenCalledWith(`/field?id=${field!.id}`);
});

test('what arrives while an outline is redrawn changes the map around it, not the drawing', async () => {
  const { id } = await saveField({ name: 'Top', geometry: JSON.stringify(polygonOf(CORNERS)) });
  params.id = id;
  render(<FieldDraw />);
  await screen.findByText(/^Drag a corner to fit/);
  await drag(CORNERS[2], FAR);

  const other = polygonOf(CORNERS.map(([lng, lat]) => [lng + 1, lat]));
  await act(async () => {
    await saveField({ name: 'Low', geometry: JSON.stringify(other) });
    await saveField({ id, name: 'Top field', geometry: JSON.stringify(other) });
  });
  await expect.poll(() => map.sources.fields?.features).toHaveLength(1);
  await press('Save');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await getField(id)).toMatchObject({
    name: 'Top field',
    geometry: JSON.stringify(polygonOf([CORNERS[0], CORNERS[1], FAR])),
  });
});

test('Back asks before it loses an outline that was dragged or a gate that was moved, and leaves a distance', async () => {
  const { id } = await saveField({
    name: 'Top',
    geometry: JSON.stringify(polygonOf(CORNERS)),
    gateLng: 0,
    gateLat: 10,
  });
  params.id = id;
  const outline = render(<FieldDraw />);
  await screen.findByText(/^Drag a corner to fit/);
  await drag(CORNERS[2], FAR);
  await expect.poll(asksToLeave).toBe(true);
  answers.push('Stay');
  goBack();
  await expect.poll(() => asked.at(-1)?.title).toBe('Not saved yet');
  expect(router.back).not.toHaveBeenCalled();
  await press('Undo');
  await expect.poll(asksToLeave).toBe(false);
  outline.unmount();
  map.front = {};

  params.mode = 'gate';
  const gate = render(<FieldDraw />);
  await tap([0, 10]);
  expect(asksToLeave()).toBe(false);
  await tap([90, 10]);
  await expect.poll(asksToLeave).toBe(true);
  answers.push('Leave');
  goBack();
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  gate.unmount();
  map.front = {};

  Object.assign(params, { id: '', mode: 'line' });
  render(<FieldDraw />);
  await tap([0, 10], [90, 10]);
  await screen.findByText(/\d+ m \(/);
  expect(asksToLeave()).toBe(false);
});

test('what is saved is what the finger drew, also where a busy phone has yet to show it', async () => {
  const { id } = await saveField({ name: 'Top', geometry: JSON.stringify(polygonOf(CORNERS)) });
  params.id = id;
  render(<FieldDraw />);
  await expect.poll(() => map.sources.draft?.features).toHaveLength(7);
  const save = await screen.findByRole('button', { name: 'Save' });
  await act(async () => {
    await map.drag(CORNERS[2], FAR);
    save.click();
  });
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  const { geometry } = (await getField(id))!;
  expect(geometry).toBe(JSON.stringify(polygonOf([CORNERS[0], CORNERS[1], FAR])));
});

test('an outline that comes after the farmer began to tap corners is dropped', async () => {
  const { asked: reached, answer } = holdAnswer(host, 'fieldAt');
  host.answers.fieldAt = { geometry: polygonOf(CORNERS) };
  render(<FieldDraw />);
  await screen.findByText('Tap inside the field');
  await tap([-2, 52]);
  await screen.findByText('Finding the field…');
  await reached;
  await press('Tap the corners myself');
  await tap([0, 10]);
  answer();
  await new Promise((next) => setTimeout(next, 200));
  await screen.findByText('Tap each corner of the field · 1 so far');
  expect(asked.map(({ title }) => title)).not.toContain('Couldn’t fetch the outline');
});

test('without signal the corners are tapped; a field that is gone can’t be drawn', async () => {
  host.fault = () => 'lost';
  const { unmount } = render(<FieldDraw />);
  await screen.findByText('Tap inside the field');
  await tap([-2, 52]);
  await expect.poll(() => asked.at(-1)?.title).toBe('Couldn’t fetch the outline');
  await screen.findByText('Tap each corner of the field · 0 so far');
  unmount();
  params.id = 'gone';
  render(<FieldDraw />);
  await screen.findByText(/^This field isn’t on your map any more/);
});
