import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { tagFromWand, tagsFromWand, tagsTyped, wandReader } from './wand';

const A = 'UK341234100017';
const B = 'UK341234200018';

test.each([
  ['uk 341234 100017', [A]],
  ['UK 3-4-1-2-3-4 1 00017', [A]],
  ['UK  341234 100017', []],
  ['UK.341234.100017', []],
  ['UK.341234.100017 UK.341234.200018', [A, B]],
  ['UK3412341000179', []],
  [`${A}${B}`, [A, B]],
  [`${A}, ${B}\n${A}`, [A, B]],
  ['826341234100017', [A]],
  ['826 341234100017', [A]],
  ['826-341234100017', []],
  ['UK826341234100017', [A]],
  ['372341234100017', ['372341234100017']],
  ['45.5kg 826341234100017', [A]],
  ['826341234100017826341234200018', [A, B]],
  ['826341234100017826341234100017', [A, A]],
  ['826 341234100017826 341234200018', [A, B]],
  ['8263412341000178', []],
  ['Daisy', []],
  [null, []],
])('%s holds %j', (text, tags) => {
  expect(tagsFromWand(text)).toEqual(tags);
});

test('one text, one tag', () => {
  expect([tagFromWand('UK.341234.100017'), tagFromWand('826-341234100017'), tagFromWand('34123')]).toEqual([
    A,
    A,
    null,
  ]);
});

test.each([
  ['341234 100017', [A]],
  ['UK.341234.100017', [A]],
  ['826341234100017', [A]],
  ['IE 24 12345 6 0012', ['IE241234560012']],
  ['826341234100', []], // the wand is still typing
  ['34123410001', []],
])('%s, typed to its end, holds %j', (text, tags) => {
  expect(tagsTyped(text)).toEqual(tags);
});

describe('a reader typing into a field', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  /** A field that may need a while before it is really empty, as a phone's does when keys still come in. */
  function field({ deaf = false } = {}) {
    let text = '';
    const seen: string[][] = [];
    const typed: string[] = [];
    const odd: string[] = [];
    const reader = wandReader((tags, before) => void (seen.push(tags), typed.push(before)), {
      clear: () => {
        if (!deaf) text = '';
      },
      onOdd: (read) => odd.push(read),
    });
    const type = (keys: string) => {
      for (const key of keys) {
        if (key === '\n') reader.submit(text);
        else reader.feed((text += key));
        vi.advanceTimersByTime(5);
      }
    };
    return { type, seen, typed, odd, reader, text: () => text, hear: () => (deaf = false) };
  }

  test.each([
    ['with Return', `${A}\n${B}\n`, false, [[A], [B]]],
    ['without Return', `${A}${B}`, false, [[A, B]]],
    ['the first alone with Return', `${A}\n${B}`, false, [[A], [B]]],
    ['into a field that is slow to empty', `${A}\n${B}\n`, true, [[A], [B]]],
    ['of one animal, with Return', `${A}\n${A}\n`, false, [[A], [A]]],
  ])('two quick reads %s are two tags', (_, keys, deaf, tags) => {
    const { type, seen } = field({ deaf });
    type(keys);
    vi.advanceTimersByTime(1000);
    expect(seen).toEqual(tags);
  });

  test('a pause ends a read, and a field that stayed full is emptied once more', () => {
    const { type, seen, text, hear } = field({ deaf: true });
    type('826341234100017');
    expect(seen).toEqual([]);
    vi.advanceTimersByTime(350);
    expect([seen, text()]).toEqual([[[A]], '826341234100017']);
    hear();
    vi.advanceTimersByTime(400);
    expect(text()).toBe('');
  });

  test.each([
    ['341234', '341234', []],
    ['123456789\n', '123456789', []],
    ['1234567890\n', '', ['1234567890']],
    ['12345678901234', '12345678901234', []],
    [' 1234567890123456', '', ['1234567890123456']],
    [' \n', ' ', []],
  ])('%j leaves %j in the field and %j as odd', (keys, left, reported) => {
    const { type, text, odd, seen } = field();
    type(keys);
    vi.advanceTimersByTime(1000);
    expect([text(), odd, seen]).toEqual([left, reported, []]);
  });

  test.each([
    ['3412', '826341234100017\n', ''], // a part of the same tag
    ['UK34123420001', '826341234100017', 'UK34123420001'],
    ['34123410', '0017\n', ''], // typed on
  ])('of %s, typed by hand before %j, %j is left', (byHand, keys, left) => {
    const { type, seen, typed, odd } = field();
    type(byHand);
    vi.advanceTimersByTime(1000);
    type(keys);
    vi.advanceTimersByTime(1000);
    expect([seen, typed, odd]).toEqual([[[A]], [left], []]);
  });

  test('search text is what no read has taken; a screen that went away hears nothing', () => {
    const { type, seen, reader } = field({ deaf: true });
    type(`${A}\n`);
    expect(reader.feed(`${A}34`)).toBe('34');
    expect(reader.feed('341')).toBe('341');
    reader.feed(B);
    reader.cancel();
    vi.advanceTimersByTime(1000);
    expect(seen).toEqual([[A]]);
  });
});
