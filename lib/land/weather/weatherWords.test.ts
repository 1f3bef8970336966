import { expect, test } from 'vitest';
import type { WeatherAlert, WeatherReport } from './weather';
import { dayAndTime, nextDays, noAlerts, weatherStrip } from './weatherWords';

const now = new Date(2027, 3, 20, 13, 10);
const at = (day: number, hour: number) => new Date(2027, 3, day, hour).toISOString();
const report: WeatherReport = {
  place: 'Ledbury',
  fetchedAt: at(20, 9),
  hours: [
    { t: at(20, 9), temp: 4.2 },
    { t: at(20, 13), temp: 11.6 },
  ],
  days: [],
};
const alert = (title: string): WeatherAlert => ({ key: 'frost', icon: 'rain', title, sub: '' });

const RUN_OUT = 'The forecast has run out: it needs signal.';

test.each<[string, Partial<WeatherReport>, string[], string, string]>([
  ['the hour nearest to now', {}, [], '12°C · Ledbury', 'Tap for the next five days'],
  ['no place', { place: undefined, rain48: 3.4 }, [], '12°C · Your farm', '3 mm in the last 2 days'],
  ['yesterday’s forecast', { hours: [{ t: at(19, 13), temp: 9 }] }, [], 'Ledbury', RUN_OUT],
  ['no temperature', { hours: [{ t: at(20, 13) }] }, [], 'Ledbury', 'Tap for the next five days'],
  ['one alert', {}, ['Frost tonight'], 'Frost tonight', 'Tap for the next five days'],
  [
    'more',
    { rain48: 0, rain7: 12 },
    ['Rain', 'Frost', 'Hot'],
    'Rain',
    '+2 more · 0 mm in the last 2 days · 12 mm this week',
  ],
])('the strip with %s', (_, more, alerts, title, sub) => {
  expect(weatherStrip({ ...report, ...more }, alerts.map(alert), now)).toMatchObject({ title, sub });
});

test('an old forecast says so', () => {
  expect(noAlerts(report, now)).toBe('Nothing in the forecast to plan round.');
  expect(noAlerts(report, new Date(at(21, 9)))).toBe(RUN_OUT);
  expect([dayAndTime(at(14, 9), now), dayAndTime(at(13, 9), now)]).toEqual(['Wed 09:00', '13 Apr 09:00']);
});

test('the next days are six, today’s among them, and a figure that is missing isn’t a zero', () => {
  const days = Array.from({ length: 9 }, (_, i) => ({ t: at(19 + i, 1), max: 10 + i, min: 0.4, rainChanceDay: 30 }));
  expect(nextDays({ days }, new Date(2027, 3, 20, 12))).toMatchObject([
    { day: 'Tue 20', max: '11°', min: '0°', rain: '30% rain' },
    { day: 'Wed 21' },
    {},
    {},
    {},
    { day: 'Sun 25' },
  ]);
  expect(nextDays({ days: [{ t: at(21, 1) }] }, now)).toEqual([{ day: 'Wed 21', max: '–', min: '', rain: '' }]);
});
