import { expect, test } from 'vitest';
import { keyIn, tagBox, tagInCode } from './tagBox';

const A = 'UK341234100017';
const B = 'UK341234200018';
const electronic = (tag: string) => `826${tag.slice(2)}`;

/** Types keys into a box, each so many milliseconds after the last. */
function type(start: string, ...bursts: [keys: string, ms: number][]) {
  let box = tagBox(start);
  let now = 1000;
  for (const [keys, ms] of bursts) {
    now += 2000;
    for (const key of keys) box = keyIn(box, box.text + key, (now += ms));
  }
  return box.text;
}

test.each<[string, string, [string, number][], string]>([
  ['a read counts as the tag that it stands for', '', [[electronic(A), 4]], A],
  [
    'a second read takes the place of the first',
    '',
    [
      [electronic(A), 4],
      [electronic(B), 4],
    ],
    B,
  ],
  ['also without a pause between them', '', [[electronic(A) + electronic(B), 4]], B],
  ['and where the reader sends the printed form', '', [[A + B, 4]], B],
  [
    'a read takes the place of what was typed',
    '',
    [
      ['311', 400],
      [electronic(A), 4],
    ],
    A,
  ],
  ['and of a cow that was picked', 'UK 341234 200018', [[electronic(A), 4]], A],
  ['a tag typed by hand stays as typed', '', [['uk 341234 100017', 150]], 'uk 341234 100017'],
  ['an electronic number typed by hand too', '', [[electronic(A), 400]], electronic(A)],
  ['a digit too many is left to see', A, [['5', 400]], `${A}5`],
])('%s', (_, start, bursts, text) => expect(type(start, ...bursts)).toBe(text));

test('keys that a slow phone reports with what the box held before', () => {
  const read = keyIn(tagBox(''), electronic(A), 0);
  expect(read.text).toBe(A);
  expect(keyIn(read, electronic(A) + electronic(B), 50).text).toBe(B);
});

test('a barcode gives its tag, and what holds none as it is', () => {
  expect([tagInCode(electronic(A)), tagInCode('0123')]).toEqual([A, '0123']);
});
