import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentReading, feedBytes, forgetReading, isSilent, listen, rawLog, recentRaw } from './scaleNews';

let news: unknown[] = [];
let stop = () => {};
beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2027-03-01T09:05:07.008Z') });
  forgetReading();
  news = [];
  stop = listen({ onReading: ({ kg, steady }) => news.push(steady ? `${kg} ✓` : kg), onTag: (tag) => news.push(tag) });
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

const says = (text: string, at?: { after: number }) => {
  vi.advanceTimersByTime(at?.after ?? 0);
  feedBytes('wifi', 'tcp:20108', [...Buffer.from(text)]);
};

test('a weight is steady once it has kept near its first one for a second and a half', () => {
  says('100.0');
  says('100.4', { after: 800 });
  says('100.2', { after: 699 });
  says('100.5', { after: 1 }); // half a kilo off still counts
  says('100.6', { after: 100 });
  says('100.6', { after: 1499 });
  says('100.1', { after: 1 }); // as here, where computers reckon a little more than a half
  expect(news).toEqual([100, 100.5, 100, '100.5 ✓', 100.5, 100.5, '100 ✓']);
});

test('what a scale shows after a silence is nothing that it held all the while', () => {
  says('452.5');
  says('452.5', { after: 5000 });
  expect(isSilent()).toBe(false);
  vi.advanceTimersByTime(5001);
  expect(isSilent()).toBe(true);
  says('452.5');
  says('452.5', { after: 1499 });
  expect(isSilent()).toBe(false);
  says('452.5', { after: 1 });
  expect(news).toEqual([452.5, '452.5 ✓', 452.5, 452.5, '452.5 ✓']);
});

test('too little to be an animal is never steady, and a scale that knows better is believed', () => {
  for (const kg of ['5.0', '5.0', '5.1', '-0.2']) says(kg, { after: 1500 });
  expect(news).toEqual([5, 5, '5 ✓', 0]);
  const s3 = (motion: number) => [4, 0x2d, 0x23, 0, 0, 0, 0, 0, 0, 0, motion, 0, 0, 0, 0]; // 450.25 kg
  for (const motion of [0, 1, 1]) {
    feedBytes('0000181d', '00002a9d', s3(motion));
    vi.advanceTimersByTime(2000);
  }
  expect(news.slice(4)).toEqual(['450.5 ✓', 450.5, 450.5]);
});

test('a tag is told once for each time that it is read, and its weight belongs to it', () => {
  says('826 341234100017,452.4kg');
  says('826 341234100017,452.4kg', { after: 2000 });
  says('826 341234100017', { after: 3000 });
  says('826 341234100018', { after: 10 });
  says('826 341234100018', { after: 3001 });
  const [first, second] = ['UK341234100017', 'UK341234100018'];
  expect(news).toEqual([first, '452.5 ✓', '452.5 ✓', second, second]);
  expect(currentReading()).toEqual({ kg: 452.5, steady: true, how: 'recorded with the tag' });
});

test('what a device tells of itself is kept, but is neither weight nor tag', () => {
  feedBytes('0000180f-0000', '00002a19-0000', [57]);
  feedBytes('0000180a-0000', '00002a25-0000', [...Buffer.from('341234100017826')]);
  expect(news).toEqual([]);
  expect(rawLog()).toMatch(/^09:05:07\.008 00002a19 \[39\] "9"$/m);
});

test('the last 200 frames are kept, and 40 of them shown', () => {
  for (let i = 1; i <= 201; i++) says(`W${i}`);
  expect(rawLog().split('\n')).toHaveLength(200);
  expect(rawLog()).toMatch(/^09:05:07\.008 tcp:2010 \[57 32\] "W2"\n/);
  expect(recentRaw().map(({ text }) => text)).toEqual(Array.from({ length: 40 }, (_, i) => `W${i + 162}`));
});
