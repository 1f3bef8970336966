import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { playYear } from './play';

freshFarm();
const host = freshHost();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

/** A year on a hill farm with four cows and their calves of last spring, as its diary tells it: diary.ts says how to read it. */
const YEAR = [
  '2018-04-02 born 1 91',
  '2019-03-20 born 2 92',
  '2020-04-11 born 3 91',
  '2024-09-12 on 4 Kendal',
  '2025-03-02 born 11 1',
  '2025-03-05 born 12 2',
  '2025-03-05 born 13 2',
  '2025-03-19 born 14 3',
  '2025-03-30 born 15 4',
  '2025-04-04 born 16 90',
  '2025-04-08 born 17 93',
  '2025-04-21 born 18 94',

  // The vet tests the whole herd, and it's clear: until 11 April they can go to market.
  '02-10 tested herd clear',

  // Four go to Hawes. Two are sold, one comes home that night and one on Saturday. They go again the week after.
  '03-05 off 11,12,13,14 Hawes',
  '03-05 on 13 Hawes',
  '03-07 on 14 Hawes',
  '03-12 off 13,14 Hawes',

  // Spring: the second calf is written down days late.
  '03-20 born 21 1',
  '03-28 born 22 2 (03-24)',

  // Thursday's market is written down on Monday: one was sold, and one came home that night. BCMS's list lacks both by then.
  '04-06 off 15,16 Hawes (04-02)',
  '04-06 on 16 Hawes (04-02)',
  '04-09 off 16 Hawes',

  // Sold, says the wrong button: put right the same night. The next time BCMS has heard of it.
  '04-21 off 17 Kendal (never)',
  '04-21 undone 17',
  '05-02 off 17 Kendal (never)',
  '05-05 undone 17',

  // Two heifers are bought in. The wand read a third, which only stood beside them, and on the 16th again, with the farm's cows 3 and 4.
  '05-07 on 32,34 Kendal',
  '05-07 on 41 Kendal (never)',
  '05-07 undone 41',
  '05-16 on 3,4,41 Kendal (never)',
  '05-19 undone 3,4,41',

  // Cow 2 lies in the beck, and walks home two days later.
  '06-13 died 2 (never)',
  '06-15 undone 2',

  // One heifer is away on other grass for three weeks: she comes back as if she were bought.
  '06-29 off 18 Kendal',
  '07-20 on 18 Kendal',

  // So is one of those from Kendal. Her return is written down first, and only then that she had gone.
  '08-03 on 32 Kendal',
  '08-05 off 32 Kendal (07-14)',

  // Number 17 has his test, and is at Hawes while the vet tests the herd. Home unsold the next day, he needs another.
  '08-25 tested 17 clear',
  '09-07 off 17 Hawes',
  '09-09 on 17 Hawes',
  '09-12 tested herd clear (09-08)',
  '09-22 tested 17 reactors (never)',
  '09-22 undone test',
  '09-22 tested 17 clear',
  '09-24 off 17 Hawes',

  // Cow 3 is in doubt, until she is tested again.
  '09-29 tested 3 inconclusive',
  '11-30 tested 3 clear',

  // A number typed wrongly is that of a steer sold in March.
  '10-05 on 13 Kendal (never)',
  '10-08 undone 13',

  // Cow 4 goes to a show for the weekend. She has been here for years.
  '10-16 off 4 Skipton',
  '10-19 on 4 Skipton',

  // The cow of the beck does die.
  '11-20 died 2 (11-19)',

  // Reactors: nobody leaves any more, whoever else is clear.
  '12-10 tested herd reactors',
  '12-14 tested 4 clear',
];

test.each([
  ['by the service host', true],
  ['from the farmer', false],
])('a year of markets, of which BCMS hears %s', async (_, isAgent) => {
  expect(await playYear(host, YEAR, '2026-01-05', isAgent)).toEqual([]);
});
