import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { polygonOf } from '@/lib/store/land/outlines';
import { meta, setMeta } from '@/lib/store/meta';
import { farmCentre, getWeather, hourNow, savedWeather, weatherNow, type WeatherReport } from './weather';

process.env.TZ = 'Europe/London';

freshFarm();
const host = freshHost();

const NOW = Date.parse('2026-07-09T12:00Z');
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: NOW }));
afterEach(() => void vi.useRealTimers());

const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();
const report = (place: string, fetchedAt = minutesAgo(0)): WeatherReport => ({ place, fetchedAt, hours: [], days: [] });
const keep = (weather: WeatherReport | Record<string, unknown>) => setMeta('weather', weather);

test('the weather is for the middle of all that is drawn', () => {
  const drawn = (...points: [number, number][]) => ({ geometry: JSON.stringify(polygonOf(points)) });
  expect(farmCentre([drawn([-2, 52], [-1.5, 52]), { geometry: '{' }, drawn([-1, 53], [-1, 52.5])])).toEqual([
    -1.5, 52.5,
  ]);
  expect(farmCentre([{ geometry: null }])).toBeNull();
});

test.each([
  ['fresh and near', 119, [-2.04, 52.04], false, 'kept'],
  ['two hours old', 120, [-2, 52], false, 'new'],
  ['from a clock that was ahead', -600, [-2, 52], false, 'new'],
  ['for another place', 0, [-2, 52.05], false, 'new'],
  ['fresh, but asked anew', 0, [-2, 52], true, 'new'],
  ['old, with nothing on the map', 9999, null, true, 'kept'],
] as const)('a report that is %s', async (_, age, at, force, place) => {
  host.answers.weather = report('new');
  await keep({ ...report('kept', minutesAgo(age)), at: [-2, 52] });
  const given = await getWeather(at && [...at], force);
  expect(given?.place).toBe(place);
  expect(await savedWeather()).toEqual(given);
});

test('what the service host answers is kept with its place; a part that does not read is left out', async () => {
  const hour = { t: '2026-07-09T12:00Z', temp: 12, wind: null, gust: '9' };
  const ground = { soil: { temp6: 9, trend: 4 }, water: {}, heat: { since: 'spring' }, hutton: ['2026-07-10', 5] };
  const reply = { ...report('Top'), hours: [hour, null, { temp: 3 }], days: 'none', rain48: '3', ground };
  host.answers.weather = reply as never;
  const read = {
    ...report('Top'),
    hours: [{ t: '2026-07-09T12:00Z', temp: 12 }],
    ground: { soil: { temp6: 9 }, water: {}, hutton: ['2026-07-10'] },
    at: [-2, 52],
  };
  expect(await getWeather([-2, 52])).toEqual(read);
  host.answers.weather = { ...reply, ground: { soil: {} } } as never;
  expect(await getWeather([-2, 52], true)).toEqual({ ...read, ground: undefined });
});

test('without an answer that reads, the report that was kept stays, whatever its age and place', async () => {
  expect(await getWeather([-2, 52])).toMatchObject({ place: expect.any(String), hours: { length: 72 } });
  await keep(report('kept', minutesAgo(9999)));
  const kept = await savedWeather();
  for (const wrong of [{}, { ...report('no time'), fetchedAt: 'today' }, []]) {
    host.answers.weather = wrong as never;
    expect(await getWeather([0, 51])).toEqual(kept);
  }
  host.fault = () => 'lost';
  expect(await getWeather([0, 51])).toEqual(kept);
  expect(await savedWeather()).toEqual(kept);
  await keep({ hours: 'none' });
  expect(await getWeather([0, 51])).toBeNull();
});

test.each([
  [23, ['rain48', 'rain7', 'ground']],
  [24, ['ground']],
  [71, ['ground']],
  [72, []],
])('after %i hours, of the days just past it still tells %j', async (hours, told) => {
  const past = { rain48: 12, rain7: 30, ground: { soil: {}, water: {}, hutton: [] } };
  await keep({ ...report('kept', minutesAgo(60 * hours)), ...past });
  const kept = (await savedWeather())!;
  expect(Object.keys(past).filter((figure) => figure in kept)).toEqual(told);
});

test('the weather of a farm that the phone has left meanwhile is not kept for the next one', async () => {
  await setMeta('farmCode', 'OLD');
  const held = holdAnswer(host, 'weather');
  const asked = getWeather([-2, 52]);
  await held.asked;
  await setMeta('farmCode', 'NEW');
  held.answer();
  expect(await asked).not.toBeNull();
  expect(await meta('weather')).toBeNull();
});

test('the hour that is nearest to now, up to three hours away', () => {
  const hours = ['08:59', '11:30', '12:30', '14:00'].map((time) => ({ t: `2026-07-09T${time}Z` }));
  const at = (time: string, among = hours) =>
    hourNow({ hours: among }, new Date(`2026-07-09T${time}Z`))?.t.slice(11, 16);
  expect([at('12:00'), at('12:01'), at('17:00'), at('17:01')]).toEqual(['11:30', '12:30', '14:00', undefined]);
  expect(at('12:00', [])).toBeUndefined();
});

test('a record of today carries the weather as it is now, also in the hour after midnight', async () => {
  const hour = { t: '2026-07-09T22:00Z', temp: 12, wind: 3, gust: 5, humidity: 80, rain: 0 };
  await keep({ ...report('Top'), hours: [hour] });
  expect(await weatherNow('2026-07-09')).toBeNull(); // ten hours off
  vi.setSystemTime('2026-07-09T23:30Z');
  const stamp = { temp: 12, wind: 3, gust: 5, humidity: 80, source: 'Met Office forecast' };
  const days = ['2026-07-08', '2026-07-09', '2026-07-10', '2026-07-11'];
  expect(await Promise.all(days.map(weatherNow))).toEqual([null, stamp, stamp, null]);
});
