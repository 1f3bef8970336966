import { afterEach, expect, test, vi } from 'vitest';
import { decode } from './frames';
import { lineCutter } from './lineCutter';

afterEach(() => void vi.useRealTimers());

function cutter() {
  vi.useFakeTimers();
  const lines: string[] = [];
  const cut = lineCutter((line) => lines.push(String.fromCharCode(...line)));
  return { lines, stop: cut.stop, take: (text: string) => cut.take([...Buffer.from(text, 'latin1')]) };
}

test('lines come whole, wherever the connection cuts them and however they are glued together', () => {
  const sent = 'ST,GS,+0452.5kg\r\n\r\n\n826 341234100017\r\xff\x00noise\n453.0kg\n';
  const whole = ['ST,GS,+0452.5kg\r', '826 341234100017\r', '\xff\x00noise\n', '453.0kg\n'];
  for (let first = 0; first <= sent.length; first++)
    for (const second of [first, first + 1, first + 7]) {
      const { lines, take } = cutter();
      for (const piece of [sent.slice(0, first), sent.slice(first, second), sent.slice(second)]) take(piece);
      expect(lines).toEqual(whole);
      expect(vi.getTimerCount()).toBe(0);
    }
});

test('a line without an end counts once nothing more has come for a quarter of a second', () => {
  const { lines, take, stop } = cutter();
  take('452.5 kg\r\n45');
  vi.advanceTimersByTime(249);
  take('3');
  vi.advanceTimersByTime(249);
  expect(lines).toEqual(['452.5 kg\r']);
  vi.advanceTimersByTime(1);
  expect(lines).toEqual(['452.5 kg\r', '453']);
  take('454');
  stop();
  vi.advanceTimersByTime(1000);
  expect(lines).toHaveLength(2);
});

test('a head that never ends a line and never pauses is read all the same', () => {
  const { lines, take } = cutter();
  for (let i = 0; i < 100; i++) take('ST,GS,+0452.5kg ');
  expect(lines.length).toBeGreaterThan(4);
  expect(lines.every((line) => line.startsWith('ST,GS,+0452.5kg'))).toBe(true);
});

test('nor is a number read in part, wherever the packets of such a head end', () => {
  const frames = 'ST,GS,+0452.5kg '.repeat(100);
  const seen = new Set<number | undefined>();
  for (let size = 1; size <= 48; size++)
    for (const first of [0, 8, 11]) {
      const { lines, take } = cutter();
      take(frames.slice(0, first));
      for (let at = first; at < frames.length; at += size) take(frames.slice(at, at + size));
      lines.forEach((line) => seen.add(decode('tcp:1', [...Buffer.from(line)])?.kg));
      expect(lines.length).toBeGreaterThan(4);
    }
  expect([...seen]).toEqual([452.5]);
});
