import { expect, test } from 'vitest';
import { keepEachText } from './eachText';

type Result = [text: string, isFinal?: boolean, confidence?: number];

test.each<[string, Result[], string]>([
  [
    'a text that grows',
    [['Move'], ['Move the'], ['Moved the heifers'], ['Move the heifers.', true]],
    'Move the heifers.',
  ],
  ['another after a pause', [['Yes.', false, 0.9], ['Move'], ['Move them', true]], 'Yes. | Move them'],
  ['one that goes on after a pause', [['Yes.', false, 0.9], ['Yes, move'], ['Yes, move them', true]], 'Yes, move them'],
  [
    'a whole one called final only at the end',
    [
      ['Yes.', false, 0.9],
      ['Yes', true],
    ],
    'Yes',
  ],
  [
    'another, of a phone that tells no confidence',
    [['Move the heifers'], ['To'], ['To the ley', true]],
    'Move the heifers | To the ley',
  ],
  ['figures for many words', [['UK one two three four five'], ['UK 12345', true]], 'UK 12345'],
  ['nothing at the end', [['Move the heifers'], ['', true]], 'Move the heifers | '],
])('%s', (_, results, kept) => {
  const final: string[] = [];
  const hear = keepEachText((text, isFinal) => void (isFinal && final.push(text)));
  for (const [text, isFinal = false, confidence] of results) hear(text, isFinal, confidence);
  expect(final.join(' | ')).toBe(kept);
});
