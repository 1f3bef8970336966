import { expect, test } from 'vitest';
import { allIn, byNameIn, dayIn, listIn, maybe, numberIn, shape, textIn, timeIn, yesNoIn, type Reader } from './shape';

const pond = shape({ name: textIn }, { acres: numberIn });
const MILL = { name: 'Mill', acres: 2 };

/** What comes, and what is read of it: nothing where that is missing. */
const CASES: [string, Reader<unknown>, [unknown, unknown?][]][] = [
  ['a text', textIn, [['', ''], [7, '7'], [null], [true], [NaN], [['Hill']], [{}], ['moo '.repeat(1e6)]]],
  ['a number', numberIn, [[-1, -1], ['950.00', 950], [''], ['5 kg'], ['1e999'], [Infinity], [true], [[5]], [null]]],
  ['yes or no', yesNoIn, [[false, false], [1, true], ['yes'], [2], [null]]],
  ['a day', dayIn, [['2028-02-29', '2028-02-29'], ['2026-13-45'], ['2026-02-01T08:00:00Z'], [20260201]]],
  ['a moment', timeIn, [['2026-02-01T08:00:00Z', '2026-02-01T08:00:00Z'], ['soon'], ['2026-13-45T08:00:00Z'], [1e12]]],
  [
    'an object',
    pond,
    [[MILL, MILL], [{ ...MILL, acres: 'two' }, { name: 'Mill' }], [{ acres: 2 }], [[MILL]], ['Mill']],
  ],
  ['a list', listIn(pond), [[[MILL, null, 7, {}], [MILL]], [{ 0: MILL, length: 1 }], ['Mill'], [null]]],
  ['a whole list', allIn(pond), [[[MILL], [MILL]], [[MILL, null]], ['Mill'], [null]]],
  ['a list by names', byNameIn(numberIn), [[{ cows: '5' }, { cows: 5 }], [{ cows: 'five' }], [[5]], [null]]],
  ['what may be left out', maybe(numberIn, 3), [[null, 3], [undefined, 3], ['x']]],
];

test.each(CASES)('%s is read, and nothing else passes for it', (_, read, cases) => {
  for (const [came, value] of cases) expect({ came, read: read(came) }).toEqual({ came, read: value });
});
