import { render, waitFor } from '@testing-library/react';
import { createRef, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { location } from '@/lib/device/location.node';
import { map } from '@/lib/device/MapView.node';
import type { FieldRecord } from '@/lib/store/land/fields';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import { FarmMap, type FarmMapHandle, type FarmMapProps } from './FarmMap';

freshFarm();

const square = ([lng, lat]: Point, side = 10): Point[] => [
  [lng, lat],
  [lng + side, lat],
  [lng + side, lat + side],
  [lng, lat + side],
];
const box = (west: number, south: number, east: number, north: number) => [
  [west, south],
  [east, north],
];
const place = (id: string, corner: Point) =>
  ({ id, name: id, geometry: JSON.stringify(polygonOf(square(corner))) }) as FieldRecord;
const TOP = place('top', [0, 0]);
const LOW = place('low', [20, 0]);
const SHED = place('shed', [40, 0]);
const under = (id: string) => [{ properties: { id, key: id }, geometry: {} }];
const settled = (ms = 0) => new Promise((next) => setTimeout(next, ms));

beforeEach(() => Object.assign(map, { moves: [], under: {} }));
afterEach(() => void (location.at = null));

test('the camera goes to what comes after the map, once, and not to the farmer any more', async () => {
  location.at = [-2, 53];
  const { rerender } = render(<FarmMap fields={[]} />);
  await waitFor(() => expect(map.moves).toEqual([{ centre: [-2, 53], zoom: 15.5 }]));
  rerender(<FarmMap fields={[TOP]} buildings={[SHED]} />);
  const both = { bounds: box(0, 0, 50, 10), padding: 40 };
  await waitFor(() => expect(map.moves.slice(1)).toEqual([both]));
  rerender(<FarmMap fields={[TOP, LOW]} />);
  await settled(100);
  expect(map.moves).toHaveLength(2);
});

test.each([
  ['a map that doesn’t show the farmer', { showMe: false }],
  ['a map with a centre', { centre: [-3, 54] as Point }],
  ['a map with a field', { fields: [TOP] }],
])('%s stays where it begins', async (_, props) => {
  location.at = [-2, 53];
  render(<FarmMap fields={[]} {...props} />);
  await settled(100);
  expect(map.moves).toEqual([]);
});

test('“fit” shows all fields and no building, or what it is given, and nothing where there is nothing', () => {
  const handle = createRef<FarmMapHandle>();
  render(<FarmMap ref={handle} fields={[TOP, LOW]} buildings={[SHED]} />);
  handle.current!.fit();
  handle.current!.fit([polygonOf(square([40, 0]))], [120, 40, 40, 40]);
  handle.current!.fit([]);
  handle.current!.flyTo([5, 5]);
  expect(map.moves).toEqual([
    { bounds: box(0, 0, 30, 10), padding: 40 },
    { bounds: box(40, 0, 50, 10), padding: [120, 40, 40, 40] },
    { centre: [5, 5], zoom: 16 },
  ]);
});

const everyPress = () => ({
  onFieldPress: vi.fn(),
  onBuildingPress: vi.fn(),
  onCandidatePress: vi.fn(),
  onLinePress: vi.fn(),
  onDrawTap: vi.fn(),
});
const told = (on: object) =>
  Object.entries(on).flatMap(([name, { mock }]) => (mock.calls as unknown[][]).map(([what]) => [name, what]));

test.each([
  [
    'the line, before what lies under it',
    { 'lines-halo': under('fence'), 'fields-fill': under('top') },
    null,
    [['onLinePress', 'fence']],
  ],
  [
    'the building, before its field',
    { 'buildings-fill': under('shed'), 'fields-fill': under('top') },
    null,
    [['onBuildingPress', 'shed']],
  ],
  ['the field', { 'fields-fill': under('top') }, null, [['onFieldPress', 'top']]],
  ['the candidate', { 'cands-fill': under('parcel') }, null, [['onCandidatePress', 'parcel']]],
  ['where it was, while a shape is drawn', { 'fields-fill': under('top') }, 'area', [['onDrawTap', [5, 5]]]],
  [
    'a line also while a shape is drawn',
    { 'lines-halo': under('fence') },
    'line',
    [
      ['onLinePress', 'fence'],
      ['onDrawTap', [5, 5]],
    ],
  ],
] as const)('a tap tells %s', async (_, drawn, drawing, reported) => {
  const on = everyPress();
  render(<FarmMap fields={[TOP]} drawing={drawing} {...on} />);
  Object.assign(map.under, drawn);
  map.press([5, 5]);
  await settled(20);
  expect(told(on)).toEqual(reported);
});

test('a finger that stays long, or moves, draws no corner', async () => {
  const onDrawTap = vi.fn();
  render(<FarmMap fields={[]} drawing="area" showMe={false} onDrawTap={onDrawTap} />);
  await map.drag([5, 5], [5, 18]);
  vi.useFakeTimers({ toFake: ['Date'] });
  map.front.onFinger!('down', [5, 5]);
  vi.advanceTimersByTime(401);
  map.front.onFinger!('up', [5, 5]);
  vi.useRealTimers();
  await settled(20);
  expect(onDrawTap).not.toHaveBeenCalled();
});

/** A square of 200 points, as the farmer adjusts it. */
function Adjusted(props: Partial<FarmMapProps>) {
  const [draft, setDraft] = useState(square([0, 0], 200));
  return (
    <FarmMap fields={[]} showMe={false} drawing="area" editable draft={draft} onDraftChange={setDraft} {...props} />
  );
}
const drawn = () => {
  const [area] = map.sources.draft!.features as { geometry: { coordinates: [Point[]] } }[];
  return area!.geometry.coordinates[0].slice(0, -1).join(' ');
};

test('a corner goes with the finger, and a side’s middle becomes one as soon as it is touched', async () => {
  const onDragStart = vi.fn();
  render(<Adjusted onDragStart={onDragStart} />);
  await map.drag([210, 0], [220, 0], [230, -10]);
  await expect.poll(drawn).toBe('0,0 230,-10 200,200 0,200');
  await map.drag([0, 100]);
  await expect.poll(drawn).toBe('0,0 230,-10 200,200 0,200 0,100');
  await map.drag([100, 100], [120, 120]);
  expect(onDragStart).toHaveBeenCalledTimes(2);
  expect(drawn().split(' ')).toHaveLength(5);
});

test('a finger that comes before the corners are found on the screen still takes its corner', async () => {
  render(<Adjusted />);
  map.front.onFinger!('down', [0, 0]);
  map.front.onFinger!('move', [-30, -30]);
  await waitFor(() => expect(drawn()).toMatch(/^-30,-30 /));
  map.front.onFinger!('move', [-40, -40]);
  map.front.onFinger!('up', [-40, -40]);
  await settled(20);
  expect(drawn()).toMatch(/^-30,-30 /); // the answer came after the finger was lifted
});

test('a building is found by its outer ring, and only its first part', async () => {
  const handle = createRef<FarmMapHandle>();
  render(<FarmMap ref={handle} fields={[TOP]} pickBuildings />);
  expect(await handle.current!.buildingAt([5, 5])).toBeNull();
  const [outside, hole, other] = [square([0, 0]), square([2, 2], 1), square([20, 0])];
  const geometry = { type: 'MultiPolygon', coordinates: [[outside, hole], [other]] };
  map.under['bldg-pick'] = [{ properties: {}, geometry }];
  expect(await handle.current!.buildingAt([5, 5])).toEqual({ type: 'Polygon', coordinates: [outside] });
});

test('a picture comes as a data address; there is none without a map', async () => {
  const handle = createRef<FarmMapHandle>();
  render(<FarmMap ref={handle} fields={[TOP]} />);
  expect(await handle.current!.snapshotDataUrl()).toBe(map.picture);
  map.picture = null;
  expect(await handle.current!.snapshotDataUrl()).toBeNull();
});
