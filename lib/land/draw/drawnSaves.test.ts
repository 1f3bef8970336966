/*
 * Saves drawings to a store and reads the records back. New ones go through `saveNew` with a
 * naming, changes to stored ones through `saveDrawn`. The recurring question is what happens when
 * the record changes between opening the drawing and saving it: the save must read the record
 * again, write only what was drawn, and refuse if its target is gone.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { deleteField, getField, saveField, type FieldRecord } from '@/lib/store/land/fields';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import { begin, jobOf, outlineFound, type DrawingParams } from './drawing';
import { newNaming, saveDrawn, saveNew, type Naming } from './drawnSaves';

freshFarm();

/**
 * Three corners are the fewest that make an outline; with two, `outlineNow` would give null.
 */
const CORNERS: Point[] = [
  [0, 0],
  [0.001, 0],
  [0.001, 0.001],
];
const geometry = JSON.stringify(polygonOf(CORNERS));

/** Draws on a stored field, which another phone may change before the save. */
const drawOn = async (field: Partial<FieldRecord>, params: DrawingParams, points: Point[]) => {
  // The job keeps the record as it is now, and `save` runs only when called. A test can change or
  // delete the record in between.
  const stored = await saveField({ name: 'Top', ...field });
  const job = jobOf({ id: stored.id, ...params }, [stored])!;
  return { id: stored.id, save: () => saveDrawn(job, { ...begin(job), points }) };
};

// Capacity is kept only if it's above 0 and the type has a unit. A 0 becomes null but the unit
// stays, while a type without a unit stores null for both, whatever was typed.
test.each<[Partial<Naming>, Partial<FieldRecord>]>([
  [
    { buildingType: 'slurry_store', capacity: '1,200' },
    { capacity: 1200, capacityUnit: 'm³' },
  ],
  [{ capacity: '0' }, { capacity: null, capacityUnit: 'head' }],
  [
    { buildingType: 'chem', capacity: '60' },
    { capacity: null, capacityUnit: null },
  ], // typed for another type before
])('a new building with %j holds %j', async (naming, holds) => {
  const job = jobOf({ kind: 'building' }, [])!;
  const drawing = { ...begin(job), points: CORNERS };
  const { id } = await wholeOrNot(() => saveNew(job, drawing, { ...newNaming, name: ' Big shed ', ...naming }));
  expect(await getField(id)).toMatchObject({ name: 'Big shed', kind: 'building', source: 'drawn', geometry, ...holds });
});

// The clash is found despite capitals and a trailing space: 'TOP ' counts as 'Top'.
test('a new field keeps where its outline came from, and no two have one name', async () => {
  const job = jobOf({}, [])!;
  const tapped = { ...begin(job), points: CORNERS };
  const naming = { ...newNaming, name: 'Top' };
  expect(await saveNew(job, tapped, naming)).toMatchObject({ source: 'drawn', landUse: 'grazing', kind: null });
  await expect(saveNew(job, tapped, { ...naming, name: 'TOP ' })).rejects.toThrow(
    'You’ve already got a field called that',
  );
  // `outlineFound` sets `found`, which alone turns the source from 'drawn' to 'ftw' for a field.
  const found = outlineFound(job, begin(job), polygonOf(CORNERS));
  expect(await saveNew(job, found, { ...naming, name: 'Low' })).toMatchObject({ source: 'ftw', geometry });
});

// Only 'rpa' outlasts a redraw. The crop and the new name stay because the save writes just
// geometry and source, not the older copy in the job.
test.each([
  ['rpa', 'rpa'],
  ['ftw', 'drawn'],
  ['import', 'drawn'],
] as const)('a redrawn outline from %s counts as %s, and what changed meanwhile stays', async (source, after) => {
  const { id, save } = await drawOn({ source }, {}, CORNERS);
  await saveField({ id, crop: 'Barley', name: 'Top field' });
  await wholeOrNot(save);
  expect(await getField(id)).toMatchObject({ source: after, geometry, crop: 'Barley', name: 'Top field' });
});

// Points are longitude first, so -2 is `gateLng`. Saving again after the deletion must fail and
// not bring the field back.
test('a gate is stored where it was tapped', async () => {
  const { id, save } = await drawOn({}, { mode: 'gate' }, [[-2, 52]]);
  await save();
  expect(await getField(id)).toMatchObject({ gateLng: -2, gateLat: 52, geometry: null });
  await deleteField(id);
  await expect(save()).rejects.toThrow('Another phone took it off the map');
  expect(await getField(id)).toBeNull();
});

/**
 * Two hazards share this label and kind, so the label alone can't tell which one was drawn.
 */
const wet = { label: 'Wet spot', kind: 'wet' };
/**
 * In order: where the hazard was on opening, where another phone put it, and where this drawing
 * puts it.
 */
const [here, there, placed]: Point[] = [
  [1, 1],
  [2, 2],
  [3, 3],
];

// The number is the hazard's place on opening, not at the save. It may have moved up to 0 or down
// to 2 by then, and the right one must still get the new place. If only its unplaced twin is left,
// the save refuses and the list stays as it was.
test.each<[string, string, object[], object[] | string]>([
  ['1', 'after the one above it was removed', [{ ...wet, at: here }], [{ ...wet, at: placed }]],
  [
    '1',
    'after another came above it',
    [{ label: 'Bog', kind: 'wet' }, wet, { ...wet, at: here }],
    [{ label: 'Bog', kind: 'wet' }, wet, { ...wet, at: placed }],
  ],
  ['1', 'after another phone placed it too', [wet, { ...wet, at: there }], [wet, { ...wet, at: placed }]],
  ['1', 'after it was removed', [wet], 'Another phone took it off'],
])('hazard %s is placed %s', async (h, _when, now, after) => {
  const { id, save } = await drawOn({ hazards: JSON.stringify([wet, { ...wet, at: here }]) }, { mode: 'hazard', h }, [
    placed!,
  ]);
  await saveField({ id, hazards: JSON.stringify(now) });
  if (typeof after === 'string') await expect(save()).rejects.toThrow(after);
  else await save();
  expect(JSON.parse((await getField(id))!.hazards!)).toEqual(typeof after === 'string' ? now : after);
});

// The old `at` must go when `line` is written, or the hazard would be a place and a line at once.
test('a hazard that was a place becomes a line', async () => {
  const stream = { label: 'Stream', kind: 'water' };
  const { id, save } = await drawOn(
    { hazards: JSON.stringify([{ ...stream, at: here }]) },
    { mode: 'hazard', h: '0' },
    [here!, there!],
  );
  await save();
  expect(JSON.parse((await getField(id))!.hazards!)).toEqual([{ ...stream, line: [here, there] }]);
});
