/*
 * Drives listen with a fake recogniser, through which a test speaks, sets volumes and raises
 * errors, and gathers what the callbacks receive in one shared record. Fake and record are put
 * back before each test, and the recogniser is ended after it, since listen remembers from one
 * test to the next when the last talk ended. Tests of waiting move a fake clock by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setPack } from '@/lib/base/regions';
import { goToBack } from '@/lib/device/appState.node';
import { setOffline } from '@/lib/device/network.node';
import { recogniser } from '@/lib/device/speech.node';
import { FARM_WORDS, listen, type Listening } from './listen';

const heard = { words: [] as string[], levels: [] as number[], errors: [] as string[] };

const start = (hints?: string[]) =>
  listen({
    hints,
    onWords: (words) => heard.words.push(words),
    onLevel: (level) => heard.levels.push(level),
    onError: (code) => heard.errors.push(code),
  });
const listening = async () => (await start()) as Listening;
const say = (words: string, isFinal = false) => recogniser.hear!.onResult(words, isFinal);

/**
 * Copied before a test can change the locales, the permission or neverEnds, which are set on the
 * one shared object.
 */
const asItWas = { ...recogniser };
beforeEach(() => {
  Object.assign(recogniser, asItWas);
  Object.assign(heard, { words: [], levels: [], errors: [] });
});
afterEach(() => {
  recogniser.end(); // or the next test would wait for it
  setOffline(false);
  setPack('GB-ENG');
  vi.useRealTimers();
});

test('the recogniser is told of the farm’s, the region’s and the caller’s words, a hundred at most', async () => {
  setPack('GB-SCT');
  const fields = Array.from({ length: 80 }, (_, i) => `Field ${i}`);
  const run = (await start(fields)) as Listening;
  const scottish = ['ScotEID', 'CPH', 'NVZ', 'Red Tractor', 'QMS', 'APHA'];
  // 42 farm words and 6 Scottish ones leave room for 52 of the 80 fields. The caller's words come
  // last, so they are the ones cut.
  expect(recogniser.asked).toEqual({
    locale: 'en-GB',
    isOnDevice: true,
    words: [...FARM_WORDS, ...scottish, ...fields.slice(0, 52)],
  });
  run.cancel();
});

test('a phone that hasn’t downloaded the language asks the network, and doesn’t listen without one', async () => {
  recogniser.locales = ['en-US'];
  (await listening()).cancel();
  expect(recogniser.asked!.isOnDevice).toBe(false);
  setOffline(true);
  expect(await start()).toBe('failed');
  // The phone is still offline, which no longer matters once it has the language.
  recogniser.locales = ['en-GB'];
  (await listening()).cancel();
});

test('final words stay, the others are replaced, and a stop gives all', async () => {
  const run = await listening();
  say('move the');
  say('move the heifers ', true);
  say('to the');
  expect(heard.words).toEqual(['move the', 'move the heifers', 'move the heifers to the']);
  // What the recogniser gives when it is stopped: it takes the place of the unfinished "to the".
  recogniser.last = 'to the ley';
  expect(await run.stop()).toBe('move the heifers to the ley');
});

test('words stay when an empty text is called final', async () => {
  const run = await listening();
  say('move the heifers');
  say('', true);
  expect(await run.stop()).toBe('move the heifers');
});

// The level is (volume + 0.5) / 8, held between 0 and 1, to the power of 1.3: 3.5 gives 4 / 8 =
// 0.5 before the power, 7.5 gives exactly 1, and 10 is cut to 1.
test.each([
  [-2, 0],
  [-0.5, 0],
  [3.5, 0.5 ** 1.3],
  [7.5, 1],
  [10, 1],
])('a volume of %d is a level of %d', async (volume, level) => {
  const run = await listening();
  recogniser.hear!.onVolume(volume);
  expect(heard.levels).toEqual([level]);
  run.cancel();
});

test.each([
  ['failed', { isInstalled: false }],
  ['failed', { fails: true }],
  ['failed', { fails: 'late' }],
  ['denied', { isAllowed: false }],
])('it says that it %s with %o', async (reason, phone) => {
  Object.assign(recogniser, phone);
  expect(await start()).toBe(reason);
});

test('once cancelled, it tells nothing more', async () => {
  const run = await listening();
  // Kept from before the cancel, which clears it from the fake: what comes late comes through the
  // old callbacks.
  const { hear } = recogniser;
  run.cancel();
  hear!.onResult('too late', true);
  hear!.onVolume(5);
  hear!.onError('no-speech');
  expect(heard).toEqual({ words: [], levels: [], errors: [] });
});

test('a recogniser that never ends is waited for no longer than 2.5 seconds, and is then cut off', async () => {
  vi.useFakeTimers();
  const run = await listening();
  say('move the heifers');
  recogniser.neverEnds = true;
  const settled = vi.fn();
  // Not awaited, as it can't settle until the clock is moved below.
  void run.stop().then(settled);
  await vi.advanceTimersByTimeAsync(2499);
  expect(settled).not.toHaveBeenCalled();
  expect(recogniser.hear).toBeDefined();
  await vi.advanceTimersByTimeAsync(1);
  expect(settled).toHaveBeenCalledWith('move the heifers');
  expect(recogniser.hear).toBeUndefined();
});

test('a new talk waits until the last one’s recogniser has ended', async () => {
  vi.useFakeTimers();
  const run = await listening();
  recogniser.neverEnds = true;
  run.cancel();
  const next = listening();
  // Well within the 3.5 seconds that listen waits for the last talk, so the new one must not have
  // begun.
  await vi.advanceTimersByTimeAsync(900);
  expect(recogniser.hear).toBeUndefined();
  recogniser.end();
  await next;
  expect(recogniser.hear).toBeDefined();
});

test('a recogniser that ended by itself is not waited for', async () => {
  vi.useFakeTimers();
  const run = await listening();
  say('move the heifers');
  recogniser.hear!.onError('network');
  recogniser.end();
  await run.ended;
  // Set after the end: a stop that waited all the same would hang, because nothing moves the fake
  // clock here.
  recogniser.neverEnds = true;
  expect(await run.stop()).toBe('move the heifers');
  expect(heard.errors).toEqual(['network']);
});

test('it ends when the app is left, with the last words', async () => {
  const run = await listening();
  recogniser.last = 'move the heifers';
  goToBack();
  await run.ended;
  expect(recogniser.hear).toBeUndefined();
  // Leaving the app has already called stop; a second call gets the same promise, and so the same
  // words.
  expect(await run.stop()).toBe('move the heifers');
});
