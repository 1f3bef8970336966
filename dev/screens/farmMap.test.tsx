import { act, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { renameTable } from '@/dev/renameTable';
import { addDays, todayIso } from '@/lib/base/days';
import { asked } from '@/lib/device/dialogBox.node';
import { SLIP } from '@/lib/device/drawnDialogs';
import { packs } from '@/lib/device/mapPack.node';
import type { Point } from '@/lib/device/mapTypes';
import { map } from '@/lib/device/MapView.node';
import { printed } from '@/lib/device/printer.node';
import { listGroups } from '@/lib/store/herd/stockGroups';
import { deleteField, saveField } from '@/lib/store/land/fields';
import { moveGroup } from '@/lib/store/land/grazing';
import { polygonOf } from '@/lib/store/land/outlines';
import { setMeta } from '@/lib/store/meta';
import FarmMapScreen from '@/routes/map';
import { press, router } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => {
  asked.length = 0;
  map.under = {};
});

const today = todayIso();
const outline = (lng: number) => {
  const corners: Point[] = [
    [lng, 52],
    [lng + 0.01, 52],
    [lng, 52.01],
  ];
  return JSON.stringify(polygonOf(corners));
};
const top = () => saveField({ id: 'top', name: 'Top', soil: 'Heavy (clay)', geometry: outline(-2) });

/** What the map shows of a field: its name, colour and badge. */
const shown = (id: string) => {
  const features = (source: string) =>
    (map.sources[source]?.features ?? []) as { properties: Record<string, unknown> }[];
  const tint = features('fields').find(({ properties }) => properties.id === id)?.properties.tint;
  return [
    tint,
    features('labels')
      .map(({ properties }) => `${properties.name}: ${properties.badge}`)
      .join(),
  ];
};
const tapField = (id: string) =>
  act(async () => {
    map.under['fields-fill'] = [{ properties: { id }, geometry: {} }];
    map.press([-2, 52]);
  });

test('the map begins with who grazes where and the last known rain, and follows the weather as it comes', async () => {
  await keepAnimals({ groupName: 'Breeding' });
  await top();
  const [group] = await listGroups();
  await moveGroup({ group: group!, toFieldId: 'top', on: addDays(today, -90) });
  await moveGroup({ group: group!, on: addDays(today, -80) });
  const [before, now] = [3, 0].map((hours) => new Date(Date.now() - hours * 3_600_000).toISOString());
  await setMeta('weather', { fetchedAt: before, hours: [], days: [], rain48: 20 });
  host.answers.weather = { fetchedAt: now, hours: [], days: [], rain48: 0 };
  const weather = holdAnswer(host, 'weather');
  map.sources = {};
  render(<FarmMapScreen />);
  await expect.poll(() => map.sources.labels).toBeDefined();
  expect(shown('top')).toEqual(['', 'Top: Ready · soft']);
  await weather.asked;
  weather.answer();
  await expect.poll(() => shown('top')).toEqual(['', 'Top: Ready']);
  await moveGroup({ group: group!, toFieldId: 'top' });
  await expect.poll(() => shown('top')).toEqual(['#4FC3F7', 'Top: Breeding 1']);
});

test('a picture from space stands under its own name, and one that comes after another view was chosen is for nobody', async () => {
  await top();
  const corners: Point[] = [
    [-2, 53],
    [-1, 53],
    [-1, 52],
    [-2, 52],
  ];
  host.answers.satLatest = { png: 'AAAA', corners, taken: new Date().toISOString() };
  render(<FarmMapScreen />);
  await press('Greenness');
  await screen.findByText('Greenness · today');
  const photo = holdAnswer(host, 'satLatest');
  await press('From space');
  await photo.asked;
  await screen.findByText('Finding the latest clear picture…');
  expect(screen.queryByText('Greenness · today')).toBeTruthy();
  await press('Map');
  photo.answer();
  await new Promise((next) => setTimeout(next, 200));
  expect(screen.queryByText(/Copernicus|^Finding/)).toBeNull();

  host.answers.satLatest = { none: true };
  await saveField({ id: 'far', name: 'Far', geometry: outline(-1) });
  await expect.poll(() => shown('far')[1]).toMatch('Far');
  await press('Greenness');
  await expect.poll(() => asked.at(-1)?.title).toBe('No clear picture yet');
  await expect.poll(() => screen.getByRole('button', { name: 'Map' }).getAttribute('aria-pressed')).toBe('true');
});

/** The clock stands still between these, so that two taps are a double one however slow the machine. */
const rest = () => vi.setSystemTime(Date.now() + SLIP + 50);
afterEach(() => void vi.useRealTimers());

test('a second press on a field lets go of it, and a tab closes the panel that is in front; a double tap is one', async () => {
  await top();
  render(<FarmMapScreen />);
  await screen.findByRole('button', { name: 'From space' });
  rest();
  await press('More');
  await press('More');
  await screen.findByText('Farm map PDF');
  await tapField('top');
  await tapField('top');
  await press('Move stock here');
  expect(router.push).toHaveBeenLastCalledWith({ pathname: '/field-move', params: { to: 'top' } });
  rest();
  await tapField('top');
  await screen.findByText('Farm map PDF');
  await tapField('top');
  await press('More');
  await screen.findByText('Farm map PDF');
  rest();
  await press('More');
  expect(screen.queryByText('Farm map PDF')).toBeNull();

  await tapField('top');
  await deleteField('top');
  await screen.findByText('Put your farm on the map');
  expect(screen.queryByText('Move stock here')).toBeNull();
});

test('a farm isn’t said to be without fields while they are coming or can’t be read', async () => {
  await setMeta('arrival', 'coming');
  const coming = render(<FarmMapScreen />);
  await screen.findByText('Your farm’s records are on their way.');
  expect(screen.queryByText('Bring in my fields')).toBeNull();
  coming.unmount();

  await setMeta('arrival', '');
  await renameTable('fields', 'lost');
  render(<FarmMapScreen />);
  await screen.findByText('This didn’t load');
  await renameTable('lost', 'fields');
  await press('Try again');
  await press('Bring in my fields');
  expect(router.push).toHaveBeenLastCalledWith('/field-import');
});

test('what is still to come isn’t said to be missing, and nobody is asked about half a farm', async () => {
  const actions: unknown[] = [];
  host.fault = (_, action) => void actions.push(action);
  await keepAnimals({ groupName: 'Breeding' });
  await top();
  await setMeta('arrival', 'coming');
  await setMeta('tovo:look', {
    headline: '',
    items: [{ title: 'Top the thistles' }],
    madeAt: new Date().toISOString(),
  });
  render(<FarmMapScreen />);
  await screen.findByRole('button', { name: /^Tovo: 1 thing today/ });
  await expect.poll(() => map.sources.fields?.features).toHaveLength(1); // the look may be read before the fields
  await tapField('top');
  await screen.findByText('Move stock here');
  expect(screen.queryByText(/^No grazing on record/)).toBeNull();
  await press('Stock');
  await screen.findByText('Your farm’s records are on their way.');
  expect(screen.queryByText('Not on the map yet')).toBeNull();
  expect(actions).not.toContain('weather');
  await setMeta('arrival', '');
  await expect.poll(() => actions).toContain('weather');
  await screen.findByText('Not on the map yet');
  await tapField('top');
  await screen.findByText(/^No grazing on record/);
});

test('the farm map for an assessor waits until all of the farm is here', async () => {
  await top();
  await setMeta('arrival', 'coming');
  render(<FarmMapScreen />);
  await screen.findByRole('button', { name: 'From space' });
  const before = printed.length;
  await press('More');
  await press(/^Farm map PDF/);
  await expect.poll(() => asked.at(-1)?.title).toBe('Your farm’s records aren’t all here yet');
  expect(printed).toHaveLength(before);
});

test('the farm map on paper has a picture of plain fields, each with its name', async () => {
  await top();
  await saveField({ id: 'low', name: 'Low', geometry: outline(-2.1), landUse: 'grazing' });
  render(<FarmMapScreen />);
  await screen.findByRole('button', { name: 'From space' });
  await tapField('top');
  await press('More');
  await press(/^Farm map PDF/);
  await screen.findByText('Making it…');
  expect(shown('low')).toEqual(['', 'Low: ,Top: ']);
  await expect.poll(() => printed.at(-1)).toContain(map.picture);
  const page = new DOMParser().parseFromString(printed.at(-1)!, 'text/html');
  expect([...page.querySelectorAll('.map text')].map(({ textContent }) => textContent?.trim())).toEqual(['Low', 'Top']);
  await screen.findByText('Farm map PDF');
});

test('saving the map for no signal is told over it, also to who left the map meanwhile, and nothing is saved twice', async () => {
  await top();
  const first = render(<FarmMapScreen />);
  await press('More');
  await press(/^Save the map/);
  first.unmount();
  render(<FarmMapScreen />);
  await press('More');
  await press(/^Save the map/);
  await screen.findByText('Saved for no signal (12 MB)');
  expect(packs.asked).toHaveLength(1);
  await waitFor(() => expect(screen.queryByText(/^Saved for/)).toBeNull());
  await screen.findByRole('button', { name: /^Colour the fields by/ });
});
