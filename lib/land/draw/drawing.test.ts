/*
 * Runs the drawing through its life without a screen. `jobOf` fixes what is drawn, `begin` gives
 * the first state, and each later call returns a new `Drawing` from the one before, so tests chain
 * them or spread a state to set up the next. The words for title and banner, and what the map
 * shows beneath, are checked against the same job and drawing. Expected sizes follow from squares
 * laid out in metres.
 */
import { afterEach, expect, test } from 'vitest';
import { setAreaUnitNow } from '@/lib/store/land/areaUnit';
import type { FieldRecord } from '@/lib/store/land/fields';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import {
  begin,
  dragBegins,
  earlierOf,
  finished,
  goTo,
  jobOf,
  outlineFound,
  startAgain,
  stepBack,
  tapped,
  undone,
  type Drawing,
  type DrawingParams,
} from './drawing';
import { bannerCredit, bannerMain, bannerSub, drawingTitle } from './drawingWords';
import { landUnder, onMap } from './drawnOver';

afterEach(() => setAreaUnitNow(''));

/** A square on the equator with sides of so many metres. */
const square = (side: number): Point[] => {
  // Metres divided by metres per degree, which differ a little between longitude and latitude.
  // `square(100)` therefore measures 1 ha, and its first three corners half of that.
  const [lng, lat] = [side / 111_319.5, side / 110_574.3];
  return [
    [0, 0],
    [lng, 0],
    [lng, lat],
    [0, lat],
  ];
};
/**
 * The cast lets a test name only the columns it needs. `more` is spread last, so it overrides
 * these defaults.
 */
const row = (more: Partial<FieldRecord>) =>
  ({ id: 'f', name: 'Top', geometry: null, hazards: null, gateLng: null, gateLat: null, ...more }) as FieldRecord;
const outlined = { geometry: JSON.stringify(polygonOf(square(100))) };
/**
 * Their places in this list are what `h` refers to: 0 is a line, 1 a single place, 2 a bare name
 * with nothing placed yet. There is no 3, which the last case below relies on.
 */
const HAZARDS = JSON.stringify([
  {
    label: 'Power line',
    line: [
      [0, 0],
      [0.001, 0],
    ],
  },
  { label: 'Wet spot', at: [1, 2] },
  'Stream',
]);

/**
 * The land given here is all that `jobOf` can find, so an `id` in the params needs a row with that
 * id.
 */
const opened = (params: DrawingParams, ...land: Partial<FieldRecord>[]) => {
  const job = jobOf(params, land.map(row))!;
  return { job, drawing: begin(job) };
};
/**
 * Every point goes through `tapped`, so the step decides what becomes of it: `corners` gathers
 * points, while `pick` takes just the first.
 */
const draw = ({ job, drawing }: ReturnType<typeof opened>, points: Point[]) =>
  points.reduce((was, point) => tapped(job, was, point), drawing);

// The last two columns are the first step and how many points are there already. Only an outline
// of at least three corners opens at `adjust`, so the polygon without coordinates starts like a
// field that has none. The square counts 4, as the closing point isn't repeated. A hazard number
// past the end leaves `hazard` null, which gives the plain title and an empty banner.
test.each<[DrawingParams, Partial<FieldRecord> | null, string, string, Drawing['step'], number]>([
  [{}, null, 'Add a field', 'Tap inside the field', 'pick', 0],
  [{ kind: 'building' }, null, 'Add a shed or store', 'Tap the shed or store', 'pick', 0],
  [{ mode: 'line' }, null, 'Measure', 'Tap along the hedge or fence', 'corners', 0],
  [{ id: 'f' }, outlined, 'Top', 'Drag a corner to fit · 2.5 ac (1.00 ha)', 'adjust', 4],
  [{ id: 'f' }, { ...outlined, kind: 'building' }, 'Top', 'Drag a corner to fit · 10000 m²', 'adjust', 4],
  [{ id: 'f' }, {}, 'Top', 'Tap each corner of the field · 0 so far', 'corners', 0],
  [
    { id: 'f' },
    { geometry: '{"type":"Polygon","coordinates":[]}' },
    'Top',
    'Tap each corner of the field · 0 so far',
    'corners',
    0,
  ],
  [{ id: 'f', mode: 'gate' }, {}, 'Where’s the gate?', 'Tap where the gate is', 'corners', 0],
  [{ id: 'f', mode: 'gate' }, { gateLng: 0, gateLat: 0 }, 'Where’s the gate?', 'Tap where the gate is', 'corners', 1],
  [
    { id: 'f', mode: 'hazard', h: '0' },
    { hazards: HAZARDS },
    'Power line',
    'Tap along the power line · 111 m (122 yd)',
    'corners',
    2,
  ],
  [{ id: 'f', mode: 'hazard', h: '1' }, { hazards: HAZARDS }, 'Wet spot', 'Tap where the wet spot is', 'corners', 1],
  [{ id: 'f', mode: 'hazard', h: '2' }, { hazards: HAZARDS }, 'Stream', 'Tap along the stream', 'corners', 0],
  [{ id: 'f', mode: 'hazard', h: '3' }, { hazards: HAZARDS }, 'Hazard', '', 'corners', 0],
])('%j of %j opens as “%s”: “%s”', (params, land, title, main, step, count) => {
  const { job, drawing } = opened(params, ...(land ? [land] : []));
  expect([drawingTitle(job), bannerMain(job, drawing)]).toEqual([title, main]);
  expect([drawing.step, drawing.points.length]).toEqual([step, count]);
});

// An `id` without a row gives null, while no `id` at all means a new field. Mixing the two up
// would save a second field instead of redrawing the first.
test('a field that is no longer on the map can’t be drawn', () => expect(jobOf({ id: 'gone' }, [row({})])).toBeNull());

test('a tap asks for one outline, adds a corner, or moves a place', () => {
  const field = opened({});
  const asking = draw(field, [
    [1, 1],
    [2, 2],
  ]);
  // The second tap is ignored while the first is being asked about, so the answer can't land on
  // another point.
  expect(asking.asking).toEqual([1, 1]);
  expect(bannerMain(field.job, asking)).toBe('Finding the field…');

  // Going on to `corners` drops the pending question. The three corners tapped next are half of
  // the 1 ha square: 0.50 ha for a field, 5000 m² for a building.
  const byHand = { job: field.job, drawing: goTo(asking, 'corners') };
  expect(byHand.drawing.asking).toBeNull();
  const three = draw(byHand, square(100).slice(0, 3));
  expect(bannerMain(field.job, three)).toBe('1.2 ac (0.50 ha)');
  expect(undone(three).points).toEqual(square(100).slice(0, 2));
  expect(tapped(field.job, goTo(three, 'adjust'), [5, 5]).points).toHaveLength(3);
  expect(bannerMain(opened({ kind: 'building' }).job, three)).toBe('5000 m²');

  // A gate is one place, so each tap replaces the point, the stored gate included. It reaches the
  // map as a pin and leaves the draft empty.
  const gate = opened({ id: 'f', mode: 'gate' }, { gateLng: 1, gateLat: 1 });
  expect(
    onMap(
      gate.job,
      draw(gate, [
        [2, 2],
        [3, 3],
      ]),
    ),
  ).toMatchObject({ draft: [], pins: [{ at: [3, 3], label: 'Gate' }] });
});

// These sides lie on either side of the 15 ha limit: 387 m gives about 14.98 ha and 388 m about
// 15.05 ha.
test.each<[number, string]>([
  [387, 'Pull a small ring to add a corner'],
  [388, 'Big — if it’s taken in two fields, drag the corners in or tap the corners yourself'],
])('an outline with sides of %i m that was fetched says “%s”', (side, sub) => {
  const { job, drawing } = opened({});
  const found = outlineFound(job, drawing, polygonOf(square(side)));
  expect(bannerSub(job, found)).toBe(sub);
  expect(bannerCredit(job, found)).toBe('Outline from Fields of The World · CC BY 4.0');
  const moving = { ...found, moving: true };
  expect([bannerMain(job, moving), bannerSub(job, moving)]).toEqual(['Move or zoom the map', '']);
});

// The extra corner lies on the straight side from the first corner to the second, so dropping it
// gives the square back. Without an outline the corners are to be tapped.
test('a fetched field loses its small corners, a building keeps them', () => {
  const [first, ...others] = square(100);
  const outline = polygonOf([first!, [0.0001, 0], ...others]);
  const field = opened({});
  expect(outlineFound(field.job, field.drawing, outline).points).toEqual(square(100));
  const shed = opened({ kind: 'building' });
  const found = outlineFound(shed.job, shed.drawing, outline);
  expect(found.points).toHaveLength(5);
  expect(bannerCredit(shed.job, found)).toBe('');
  expect(outlineFound(shed.job, shed.drawing, null).step).toBe('corners');
});

// `earlierOf` compares arrays by identity, so a drag that hasn't moved anything adds the current
// array and is filtered out. After 41 moves the list holds [1, 1] to [40, 40]. The last touch adds
// [41, 41] and pushes out [1, 1], so undoing starts at [40, 40] and stops at [2, 2], however often
// it's repeated.
test('each drag can be undone, forty of them, and a touch that moved nothing counts for none', () => {
  const { drawing } = opened({ id: 'f' }, outlined);
  expect(earlierOf(dragBegins(drawing))).toEqual([]);
  let now = drawing;
  for (let i = 1; i <= 41; i++) now = { ...dragBegins(now), points: [[i, i]] };
  now = dragBegins(now);
  now = undone(now);
  expect(now.points).toEqual([[40, 40]]);
  for (let i = 0; i < 50; i++) now = undone(now);
  expect(now.points).toEqual([[2, 2]]);
  expect(startAgain(now)).toMatchObject({ step: 'pick', points: [], earlier: [] });
});

// Back ends where `begin` started, which differs by job. The loop runs until `stepBack` returns
// null, and the four tapped corners survive every step.
test('Back leads one step back, and leaves only from the first', () => {
  const { job, drawing } = opened({});
  expect(stepBack(job, drawing)).toBeNull();
  const corners = draw({ job, drawing: goTo(drawing, 'corners') }, square(100));
  const back = [goTo(corners, 'name')];
  for (let was; (was = stepBack(job, back.at(-1)!));) back.push(was);
  expect(back.map(({ step, points }) => [step, points.length])).toEqual([
    ['name', 4],
    ['adjust', 4],
    ['corners', 4],
    ['pick', 4],
  ]);
  // A fetched outline skips `corners` on the way back and is thrown away, which leaves a drawing
  // equal to the untouched one.
  expect(stepBack(job, outlineFound(job, drawing, polygonOf(square(100))))).toEqual(drawing);

  // A field with an outline begins at `adjust`, so Back leaves from there.
  const redrawing = opened({ id: 'f' }, outlined);
  expect(stepBack(redrawing.job, redrawing.drawing)).toBeNull();
});

// Hazard 9 isn't in the list, so there is nothing to save. Hazard 0 is drawn as a line and needs
// two points; hazard 1 is a place and needs one.
test.each<[DrawingParams, number, ReturnType<typeof finished>]>([
  [{ mode: 'line' }, 0, 'leave'],
  [{ id: 'f', mode: 'gate' }, 0, 'stay'],
  [{ id: 'f', mode: 'gate' }, 1, 'save'],
  [{ id: 'f', mode: 'hazard', h: '9' }, 1, 'leave'],
  [{ id: 'f', mode: 'hazard', h: '0' }, 1, { say: 'Tap at least two points along it' }],
  [{ id: 'f', mode: 'hazard', h: '0' }, 2, 'save'],
  [{ id: 'f', mode: 'hazard', h: '1' }, 0, { say: 'Tap where it is' }],
  [{ id: 'f', mode: 'hazard', h: '1' }, 1, 'save'],
  [{ id: 'f' }, 2, { say: 'Tap at least three corners' }],
  [{ id: 'f' }, 3, 'adjust'],
])('finishing %j with %i points: %j', (params, count, next) => {
  // No row has an outline, so the step stays `corners`, and three corners lead to `adjust` rather
  // than to saving.
  const { job, drawing } = opened(params, { hazards: '["Stream","Wet spot"]' });
  expect(finished(job, { ...drawing, points: square(9).slice(0, count) })).toEqual(next);
});

// With the same step and enough corners, only `record` decides: a stored field can be saved, a new
// one has no name yet.
test('an adjusted outline is saved, a new one named first', () => {
  const step = 'adjust';
  const old = opened({ id: 'f' }, outlined);
  expect(finished(old.job, old.drawing)).toBe('save');
  const { job, drawing } = opened({});
  expect(finished(job, { ...drawing, step, points: square(9) })).toBe('name');
});

// The field has a part of 100 m and one of 10 m. Redrawing takes the large one away, and the small
// one comes back as a nameless row after the other fields.
test('what is redrawn leaves the map but for the parts that stay', () => {
  const [one, two] = [square(100), square(10)].map((corners) => polygonOf(corners).coordinates);
  const geometry = JSON.stringify({ type: 'MultiPolygon', coordinates: [one, two] });
  const land = [row({ geometry }), row({ id: 'g' }), row({ id: 'shed', kind: 'building' })];
  const ids = (params: DrawingParams) => {
    const { fields, buildings } = landUnder(jobOf(params, land)!, land);
    return [fields, buildings].map((rows) => rows.map(({ id }) => id));
  };
  // Placing a gate redraws no outline, so everything stays. The shed has no geometry and so leaves
  // nothing behind.
  expect(ids({ id: 'f', mode: 'gate' })).toEqual([['f', 'g'], ['shed']]);
  expect(ids({ id: 'shed' })).toEqual([['f', 'g'], []]);
  const { fields } = landUnder(jobOf({ id: 'f' }, land)!, land);
  expect(fields).toMatchObject([
    { id: 'g' },
    { name: '', geometry: JSON.stringify({ type: 'MultiPolygon', coordinates: [two] }) },
  ]);
});
