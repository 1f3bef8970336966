import { expect, test, vi } from 'vitest';
import { buildCtsFile, CTS_MAX_ROWS, ctsFilename, leftOutWords } from './ctsFile';

process.env.TZ = 'Europe/London';

const at = new Date('2026-10-05T08:30Z'); // half past nine on the farm
const report = (animalTag: string, kind = 'death', happenedAt = '2026-10-05') => ({ animalTag, kind, happenedAt });
const cow = report('UK349217100001');

test('a file to the letter', () => {
  const untagged = report('Untagged calf — dam UK349217100001', 'movement_off');
  const file = buildCtsFile(
    [
      report('uk 349217 100001', 'movement_on', '2026-09-30'),
      untagged,
      report('UK-349217,200002', 'movement_off', '2026-10-01'),
      cow,
    ],
    at,
  );
  expect(file).toEqual({
    filename: 'TVL-1005-0930',
    csv: [
      'TVL-1005-0930,H,BEM,3,,,,,,,,,,',
      'TVL-1005-0930,D,1,ET,UK349217100001,2,30/09/2026,,,,,,,,,,,,,,,,,,,,',
      'TVL-1005-0930,D,2,ET,UK349217200002,3,01/10/2026,,,,,,,,,,,,,,,,,,,,',
      'TVL-1005-0930,D,3,ET,UK349217100001,7,05/10/2026,,,,,,,,,,,,,,,,,,,,',
    ].join('\r\n'),
    rows: 3,
    skipped: [untagged],
  });
});

test.each([
  ['eleven digits', report('UK34921710000')],
  ['a sheep', report('UK0 108442 00001')],
  ['a sheep, with dashes', report('UK0-108442-00001')],
  ['another country', report('IE349217100001')],
  ['the test herd', report('uk 555555 100001')],
  ['a kind that the register has no number for', report(cow.animalTag, 'birth')],
  ['a time', report(cow.animalTag, 'death', '2026-10-05T10:00:00Z')],
  ['no day', report(cow.animalTag, 'death', '')],
  ['a day ahead', report(cow.animalTag, 'movement_off', '2999-01-01')],
])('left out: %s', (_, unfit) => {
  vi.stubEnv('EXPO_PUBLIC_TEST_HERD', 'UK555555');
  expect(buildCtsFile([unfit, cow])).toMatchObject({ rows: 1, skipped: [unfit] });
  vi.unstubAllEnvs();
});

test('what happened just after midnight in summer is in the file', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-07-01T23:30Z') });
  expect(buildCtsFile([report(cow.animalTag, 'movement_off', '2026-07-02')]).rows).toBe(1);
  vi.useRealTimers();
});

test.each([
  [CTS_MAX_ROWS, 1, '500 in the file. 1 left out — they need a full UK eartag before BCMS will take them.'],
  [CTS_MAX_ROWS + 1, 0, '500 in the file. 1 more goes in the next file, once these are marked as filed.'],
  [
    CTS_MAX_ROWS + 2,
    3,
    '500 in the file. 2 more go in the next file, once these are marked as filed. 3 left out — they need a full UK eartag before BCMS will take them.',
  ],
])('%i reports that fit and %i that don’t', (fit, unfit, words) => {
  const file = buildCtsFile([
    ...Array.from({ length: fit }, () => ({ ...cow })),
    ...Array.from({ length: unfit }, () => report('')),
  ]);
  const lines = file.csv.split('\r\n');
  expect([lines.length, lines[0]!.split(',')[3], lines.at(-1)!.split(',')[2]]).toEqual([501, '500', '500']);
  expect(leftOutWords(file)).toBe(words);
});

test.each([
  ['2026-12-31T23:59', 'TVL-1231-2359'],
  ['2026-03-01T00:05', 'TVL-0301-0005'],
])('made at %s: %s', (moment, name) => expect(ctsFilename(new Date(moment))).toBe(name));
