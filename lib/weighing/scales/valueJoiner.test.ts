import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { valueJoiner } from './valueJoiner';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const WEIGHT = ['0000181d-0000', '00002a9d-0000'] as const;
const UART = ['0000ffe0-0000', '0000ffe1-0000'] as const;

function joiner([service, characteristic]: readonly [string, string] = UART) {
  const frames: string[] = [];
  const { take, stop } = valueJoiner((_service, _characteristic, frame) => frames.push(String.fromCharCode(...frame)));
  const say = (text: string) => take({ service, characteristic, base64: btoa(text) });
  return { frames, say, stop };
}

test.each([
  ['a text without an end', ['UK341234100001 452.5', ' KG'], ['UK341234100001 452.5 KG']],
  ['a weight cut in two', ['826 341234100017 105', '2.5 kg'], ['826 341234100017 1052.5 kg']],
  ['lines', ['S/N 0012,ST,GS,+0452', '.5kg\r\n', 'S/N 0012,ST'], ['S/N 0012,ST,GS,+0452.5kg\r']],
  ['lines without a pause', ['ST,+0452.5kg\r\nST,+04', '52.5kg\r\nST,+0452.5kg\r'], Array(3).fill('ST,+0452.5kg\r')],
  ['short texts', ['452.5 kg', '453', '453.5 kg\r\n'], ['452.5 kg', '453', '453.5 kg\r']],
  ['bytes that are no text', ['\x02'.repeat(20), '\x02\r\x02'], ['\x02'.repeat(20), '\x02\r\x02']],
])('%s: as soon as a frame is whole it goes on', (_what, values, whole) => {
  const { frames, say } = joiner();
  values.forEach(say);
  expect(frames).toEqual(whole);
});

test('a full value that had no rest waits a moment, unless the scale is let go', () => {
  const { frames, say, stop } = joiner();
  say('UK341234100001 452.5');
  expect(frames).toEqual([]);
  vi.advanceTimersByTime(250);
  expect(frames).toEqual(['UK341234100001 452.5']);
  say('UK341234100001 452.5');
  stop();
  vi.advanceTimersByTime(250);
  expect(frames).toHaveLength(1);
});

test('a standard weight is never text, whatever its bytes', () => {
  const { frames, say } = joiner(WEIGHT);
  for (const value of ['\r2F', '\n2F']) say(value);
  expect(frames).toEqual(['\r2F', '\n2F']);
});
