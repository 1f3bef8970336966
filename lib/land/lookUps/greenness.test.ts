/*
 * Checks when field greenness is asked for anew, which readings are kept from a reply, and how a
 * reading, its change and its age are put into words. The clock is held at a set moment and moved
 * by hand, since both the daily renewal and words such as "yesterday" depend on it. The look-up
 * tests count requests to the host; the wording tests use made-up readings and no fields.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Ask } from '@/lib/link/actions';
import { saveField } from '@/lib/store/land/fields';
import { polygonOf } from '@/lib/store/land/outlines';
import { fieldGreenness, greenChange, greenText, savedGreenness, takenText, type GreenReading } from './greenness';

// Days are told by the local calendar, so the zone is fixed to give the same words on every
// machine.
process.env.TZ = 'Europe/London';

freshFarm();
const host = freshHost();

const NOW = Date.parse('2026-07-09T12:00Z');
// Date alone is replaced; real timers go on running, so work that waits on them doesn't hang.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: NOW }));
afterEach(() => void vi.useRealTimers());

const square = (west: number, south: number, size = 0.01) =>
  JSON.stringify(
    polygonOf([
      [west, south],
      [west + size, south],
      [west + size, south + size],
    ]),
  );
const HOUR = 3_600_000;

test('the fields are asked about anew after a day, and as soon as one is new or drawn anew', async () => {
  const top = await saveField({ id: 'top', name: 'Top', geometry: square(-2, 52) });
  const low = await saveField({ id: 'low', name: 'Low', geometry: square(-2.1, 51.9) });
  const asked: Ask<'fieldGreen'>[] = [];
  host.answers.fieldGreen = (body, usual) => {
    asked.push(body as Ask<'fieldGreen'>);
    return usual();
  };
  // Gives the total of requests so far, not those of this one call.
  const count = async (work: Promise<unknown>) => (await work, asked.length);

  expect(await fieldGreenness([])).toBeNull();
  // A total of 1 also shows that the call with no fields asked nothing.
  expect(await count(fieldGreenness([top, low]))).toBe(1);
  // One box goes round both fields: west and south come from Low, east and north from Top.
  expect(asked[0]?.bbox).toEqual([-2.1, 51.9, -1.99, 52.01]);
  expect(greenText((await savedGreenness())?.fields.top)).toBeTruthy();

  // One millisecond short of a day, so the kept answer still serves.
  vi.setSystemTime(NOW + 24 * HOUR - 1);
  expect(await count(fieldGreenness([top, low]))).toBe(1);
  expect(await count(fieldGreenness([top, low], true))).toBe(2);
  // The forced request came at a day less a millisecond, so this is just over a day after it. The
  // clock then stands still, which leaves the redrawn and the added field as the causes of
  // requests 4 and 5.
  vi.setSystemTime(NOW + 48 * HOUR);
  expect(await count(fieldGreenness([top, low]))).toBe(3);
  const moved = await saveField({ ...top, geometry: square(-2, 52, 0.011) });
  expect(await count(fieldGreenness([moved, low]))).toBe(4);
  const added = await saveField({ id: 'new', name: 'New', geometry: square(-2, 51.9) });
  expect(await count(fieldGreenness([moved, low, added]))).toBe(5);
});

test('a field that no pass could see is known, and a reading that does not read is none', async () => {
  const fields = [
    await saveField({ id: 'top', name: 'Top', geometry: square(-2, 52) }),
    await saveField({ id: 'low', name: 'Low', geometry: square(-2, 51) }),
  ];
  const reading = { ndvi: 0.7, taken: '2026-07-08T11:06:21Z', suspect: false };
  // Besides the good reading there is one with its value as text, one with an unreadable time, and
  // a null.
  const readings = [reading, { ndvi: '0.7', taken: reading.taken }, { ndvi: 0.7, taken: 'then' }, null];
  host.answers.fieldGreen = { fields: { top: readings, low: null } } as never;
  const known = await fieldGreenness(fields);
  // Null for a field means looked up but not seen: it is kept as an empty list, unlike land facts,
  // where such a field is asked for again.
  expect(known).toMatchObject({ fields: { top: [reading], low: [] }, passes: [] });
  host.answers.fieldGreen = { fields: 'none' } as never;
  expect(await fieldGreenness(fields)).toEqual(known);
  // Both fields are known and fresh, so force is what makes the unreadable reply matter here.
  expect(await fieldGreenness(fields, true)).toEqual(known);
  host.fault = () => 'lost';
  expect(await fieldGreenness(fields, true)).toEqual(known);
  expect(await savedGreenness()).toEqual(known);
});

/** Readings on the 8th, the 3rd and the 1st; a negative one is hazy. */
const readings = (...values: number[]): GreenReading[] =>
  values.map((value, i) => ({
    ndvi: Math.abs(value),
    taken: `2026-07-0${[8, 3, 1][i]}T11:06:21Z`,
    suspect: value < 0,
  }));

// Changes are told from 8% up: 0.54 against 0.5 is 8%, while 0.535 is 7% and reads as no change.
// Hazy readings are skipped on either side, so -0.3, 0.6, 0.4 compares 0.6 with 0.4. With one
// clear reading there is no change to tell, and its age is given instead.
test.each([
  [[0.7, 0.64], 'Green · up 9% since 3 Jul'],
  [[0.54, 0.5], 'Thin · up 8% since 3 Jul'],
  [[0.535, 0.5], 'Thin · no change since 3 Jul'],
  [[0.46, 0.5], 'Thin · down 8% since 3 Jul'],
  [[0.75, 0.8], 'Lush · no change since 3 Jul'],
  [[-0.3, 0.6, 0.4], 'Green · up 50% since 1 Jul'],
  [[0.2, -0.1, 0.4], 'Bare · down 50% since 1 Jul'],
  [[0.199, 0.05], 'Water or bare · yesterday'],
  [[-0.3, 0.6], 'Green · 3 Jul · 6 days ago'],
  [[-0.3], null],
  [[], null],
])('readings of %o: %s', (values, text) => expect(greenText(readings(...values))).toBe(text));

test('a change is told with both of its passes', () => {
  const [taken, since] = ['2026-07-08T11:06:21Z', '2026-07-03T11:06:21Z'];
  expect(greenChange(readings(0.7, 0.64))).toEqual({ pct: 9, since, now: 0.7, taken });
  expect([greenChange(readings(0.7)), greenChange(undefined)]).toEqual([null, null]);
});

// In summer London is an hour ahead of UTC, so 22:30Z is still the 8th and 23:30Z is already half
// past midnight on the 9th. The calendar day counts, not the hours gone by.
test.each([
  ['2026-07-08T22:30Z', 'today'],
  ['2026-07-08T23:30Z', 'yesterday'],
  ['2026-07-10T06:00Z', '8 Jul · 2 days ago'],
])('a picture of the 8th is at %s from %s', (now, text) => {
  vi.setSystemTime(now);
  expect(takenText('2026-07-08T11:06:21Z')).toBe(text);
});
