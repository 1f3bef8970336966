import { expect, test } from 'vitest';
import { alertsFor, groundLines, rainSoFar, type ForecastHour, type GroundModel, type WeatherReport } from './weather';
import { hm } from './weatherTexts';

process.env.TZ = 'Europe/London';

/** Twenty past six on a Thursday in summer time: the forecast's times read an hour earlier. */
const NOW = new Date('2026-07-09T05:20Z');

/** The hours that follow each other from a time on. */
const hoursFrom = (start: string, hours: Omit<ForecastHour, 't'>[]): ForecastHour[] =>
  hours.map((hour, i) => ({ t: new Date(Date.parse(start) + i * 3_600_000).toISOString(), ...hour }));

const report = (given: Partial<WeatherReport>): WeatherReport => ({
  fetchedAt: NOW.toISOString(),
  hours: [{ t: NOW.toISOString() }],
  days: [],
  ...given,
});
const alerts = (given: Partial<WeatherReport>, now = NOW, potatoes = false) =>
  alertsFor(report(given), { potatoes }, now).map(({ title, sub }) => `${title} | ${sub}`);

const day = (wet: Record<number, number>) => Array.from({ length: 26 }, (_, i) => ({ rain: wet[i] }));
const spread = (mm: number) => Object.fromEntries(Array.from({ length: 10 }, (_, i) => [i, mm]));
test.each([
  ['9.5 mm', day({ 0: 4, 5: 5.5 }), []],
  ['ten tenths of ten', day(spread(1)), ['Heavy rain coming · 10 mm']],
  ['what a computer adds up to 9.99…', day({ ...spread(0.6), 10: 0.6, 11: 3.4 }), ['Heavy rain coming · 10 mm']],
  ['some of it a day ahead', day({ 1: 6, 25: 6 }), []],
])('rain: %s', (_, hours, titles) =>
  expect(alerts({ hours: hoursFrom('2026-07-09T04:30Z', hours) }).map((alert) => alert.split(' | ')[0])).toEqual(
    titles,
  ),
);

test.each([
  [{ temp: 0 }, '2026-07-10T07:00Z', ['Frost tonight | Down to 0°C by 8am. Check troughs.']],
  [{ temp: 0 }, '2026-07-10T08:00Z', []],
  [{}, '2026-07-10T02:00Z', []],
  [{ temp: 25.4 }, '2026-07-09T12:00Z', ['Hot · 25°C | Plenty of water and shade for stock.']],
  [
    { rain: 12 },
    '2026-07-09T23:00Z',
    ['Heavy rain coming · 12 mm | Wettest around midnight Fri. No slurry or fertiliser before it.'],
  ],
])('an hour of %o at %s', (hour, t, expected) => expect(alerts({ hours: [{ t, ...hour }] })).toEqual(expected));

/** An hour by hour forecast in degrees. */
const degrees = (...temps: number[]) => temps.map((temp) => ({ temp }));
const frost = (words: string) => [`Frost tonight | ${words}. Check troughs.`];
test.each([
  [
    'the coldest hour counts',
    '2026-12-03T16:10Z',
    '2026-12-03T18:00Z',
    degrees(0, -3, -8, -8, -2),
    'Down to -8°C by 8pm',
  ],
  ['only the last hour is cold', '2026-12-03T16:10Z', '2026-12-04T05:00Z', degrees(3, 2, 1, -1), 'Down to -1°C by 8am'],
  ['the cold is over', '2026-12-03T08:50Z', '2026-12-03T08:00Z', degrees(-1, 1, 4), null],
  [
    'after midnight, tonight is the night that runs',
    '2026-12-03T00:30Z',
    '2026-12-03T00:00Z',
    [...degrees(0, -1, -4, -2), ...degrees(...Array<number>(20).fill(3)), ...degrees(-9)],
    'Down to -4°C by 2am',
  ],
  [
    'or the next, where this one stays mild',
    '2026-12-03T00:30Z',
    '2026-12-03T22:00Z',
    degrees(1, -2, -5),
    'Down to -5°C by midnight',
  ],
  [
    'the clocks go forward',
    '2026-03-28T22:00Z',
    '2026-03-29T00:00Z',
    degrees(-1, -2, -3, 0, 0, 0, 0, -1, -9),
    'Down to -3°C by 3am',
  ],
  [
    'the clocks go back',
    '2026-10-24T21:00Z',
    '2026-10-25T00:00Z',
    degrees(-1, -2, -3, 0, 0, 0, 0, 0, -4, -9),
    'Down to -4°C by 8am',
  ],
])('frost: %s', (_, now, start, hours, words) =>
  expect(alerts({ hours: hoursFrom(start, hours) }, new Date(now)).filter((alert) => /^Frost/.test(alert))).toEqual(
    words ? frost(words) : [],
  ),
);

const night = '-----------';
test.each([
  ['+++-', 'Thu 7am–10am'],
  ['++--', null],
  ['++-+++-', 'Thu 10am–1pm'],
  ['++-++++', 'Thu 10am–2pm'],
  ['+++++++++++++++', 'Thu 7am–8pm'],
  [`-----------++${night}+-`, null],
  [`-----------++${night}+++`, 'Fri 7am–10am'],
])('hours fit to spray %s from 7am on: %s', (hours, window) => {
  const fit = { wind: 1, temp: 3.1, rainChance: 29 };
  const given = hoursFrom(
    '2026-07-09T06:00Z',
    [...hours].map((hour) => (hour === '+' ? fit : { ...fit, wind: 4.1 })),
  );
  const titles = alertsFor(report({ hours: given }), { potatoes: false }, NOW).map(({ title }) => title);
  expect(titles).toEqual(window ? [`Spray window ${window}`] : []);
});

test.each([
  [[10, 20, 25], 'Dry spell Thu–Sat | Three dry days: good for silage, hay or muck.'],
  [[10, undefined, 25, 29, 0], 'Dry spell Sat–Mon | Three dry days: good for silage, hay or muck.'],
  [[10, 20, 30], undefined],
  [[10, 20], undefined],
])('days with rain at %o per cent: %s', (chances, spell) => {
  const days = [0, ...chances].map((rainChanceDay, i) => ({
    t: `2026-07-${String(i + 8).padStart(2, '0')}`,
    rainChanceDay,
  }));
  expect(alerts({ days })).toEqual(spell ? [spell] : []);
});

const ground: GroundModel = {
  soil: { temp6: 7.6, trend: 'warming', moistureWord: 'saturated' },
  water: { rain7: 20.4, et07: 9.5, rainNext7: 10 },
  heat: { tsum: 212, since: '2026-01-01', complete: true, tsumReachedOn: '2026-03-04' },
  hutton: [],
};
const SODDEN =
  'Ground saturated, more rain coming | About 10 mm this week. Hold off slurry, muck and heavy kit till it drains.';
const GRASS =
  'Soil at 8°C: grass is growing | A week’s soil temperature at 6 cm, from the model. Turnout and the first nitrogen come into view.';
const TSUM = 'T-sum 200 reached 4 Mar | The first-nitrogen window for grass, if the ground is fit to travel.';
const CHILL = 'Cold, wet and windy for lambs | From about noon Tue. Shelter or bring in the youngest.';

test('in spring the ground and the lambs come into it', () => {
  const hours = [{ t: '2026-03-10T12:00Z', temp: 4.9, rain: 0.3, wind: 5.1 }];
  expect(alerts({ hours, ground }, new Date('2026-03-10T12:00Z'))).toEqual([SODDEN, GRASS, TSUM, CHILL]);
});

test.each([
  [1, ['tsum']],
  [2, ['grass', 'tsum', 'chill']],
  [3, ['grass', 'tsum', 'chill']],
  [4, ['blight', 'grass', 'chill']],
  [5, ['blight', 'chill']],
  [6, ['blight']],
  [10, ['blight']],
  [11, []],
  [12, []],
])('the same weather in month %i', (month, keys) => {
  const today = `2026-${String(month).padStart(2, '0')}-10`;
  const hours = [{ t: `${today}T12:00Z`, temp: 4, rain: 1, wind: 6 }];
  const given = report({ hours, ground: { ...ground, soil: { temp6: 6 }, hutton: [today] } });
  expect(alertsFor(given, { potatoes: true }, new Date(`${today}T12:00Z`)).map(({ key }) => key)).toEqual(keys);
});

test.each([
  [['2026-07-14'], 'coming · Tue 14'],
  [['2026-07-08', '2026-07-12', '2026-07-13'], 'coming · Sun 12'],
  [['2026-07-07', '2026-07-08'], 'this week · Wed 8'],
  [['2026-07-06', '2026-07-15'], null],
])('blight weather on %o', (hutton, title) => {
  const sub = 'Two warm, humid days running (the Hutton Criteria). Worth a word with your agronomist.';
  const given = { ground: { ...ground, soil: {}, hutton } };
  expect(alerts(given, NOW, true)).toEqual(title ? [`Blight weather ${title} | ${sub}`] : []);
  expect(alerts(given)).toEqual([]);
});

test('a forecast without hours to come alerts of nothing', () => {
  expect(alerts({ ground })).toEqual([SODDEN]);
  expect(alerts({ ground, hours: [] })).toEqual([]);
  expect(alerts({ ground, hours: [{ t: '2026-07-09T04:19Z' }] })).toEqual([]);
  expect(alertsFor(null, { potatoes: true })).toEqual([]);
});

test('the ground in words', () => {
  const rain = 'Last 7 days: 20 mm rain, 10 mm evaporated';
  expect(groundLines(ground, new Date('2026-04-30T12:00Z'))).toEqual([
    'Soil 7.6°C at 6 cm this week, warming · saturated',
    `${rain} · next 7: about 10 mm`,
    'T-sum 212 since 1 Jan · 200 on 4 Mar',
  ]);
  const { rain7, et07 } = ground.water;
  const less: GroundModel = {
    soil: { temp6: 0, trend: 'steady' },
    water: { rain7, et07 },
    heat: { tsum: 80.5, since: '2026-02-03', complete: false },
    hutton: [],
  };
  expect(groundLines(less, new Date('2026-04-01T12:00Z'))).toEqual([
    'Soil 0°C at 6 cm this week',
    rain,
    'T-sum 80.5 since 3 Feb (part year)',
  ]);
  expect(groundLines({ ...less, soil: {}, water: { rain7 } }, NOW)).toEqual([]);
  expect(groundLines(null)).toEqual([]);
});

test('the rain so far, and the hours, in words', () => {
  expect(rainSoFar({ rain48: 0, rain7: 12.5 })).toBe('0 mm in the last 2 days · 13 mm this week');
  expect([rainSoFar({ rain48: 3.2 }), rainSoFar({ rain7: 3 })]).toEqual(['3 mm in the last 2 days', null]);
  expect(['2026-07-08T23:00Z', '2026-07-09T11:59Z', '2026-07-09T12:00Z'].map(hm)).toEqual(['midnight', 'noon', '1pm']);
});
