import { expect, test } from 'vitest';
import { clock, levelOf, newTrace, shape, SILENT } from './voice';

test.each([
  [-5, '0:00'],
  [999, '0:00'],
  [61_999, '1:01'],
  [65_000, '1:05'],
  [750_000, '12:30'],
])('%i ms are %s', (ms, text) => expect(clock(ms)).toBe(text));

test('a voice moves the bars between silence and full height, and silence brings them down again', () => {
  const trace = newTrace();
  const loud = Array.from({ length: 26 }, () => trace.put(levelOf(0, 0))).at(-1)!;
  expect(loud).toHaveLength(26);
  expect([loud[0]! < loud[1]!, Math.max(...loud) <= 1, loud.at(-1)! > 0.99]).toEqual([true, true, true]);
  const quiet = Array.from({ length: 40 }, () => trace.put(levelOf(-160, 0))).at(-1);
  expect(quiet).toEqual(SILENT);
});

test('bars move though the phone tells no level', () => {
  expect(levelOf(undefined, 0)).toBe(0.25);
  expect(levelOf(undefined, 90 * Math.PI)).toBeCloseTo(0.55);
});

test('a note always has the same bars, and another one others', () => {
  const bars = shape('local_1700000000000_abc123');
  expect(shape('local_1700000000000_abc123')).toEqual(bars);
  expect(shape('s2')).not.toEqual(bars);
  expect(bars).toHaveLength(28);
  expect([Math.min(...bars) >= 0.18, Math.max(...bars) <= 1]).toEqual([true, true]);
});
