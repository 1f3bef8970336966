import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { SILENT } from '@/lib/base/voice';
import { recogniser } from '@/lib/device/speech.node';
import { useDictation } from './useDictation';

const asItWas = { ...recogniser };
beforeEach(() => void Object.assign(recogniser, asItWas));

const say = (words: string, isFinal = false) => act(async () => recogniser.hear!.onResult(words, isFinal));

function open(onEnd?: () => void) {
  const { result, unmount } = renderHook(() => useDictation(onEnd));
  const dictation = () => result.current;
  return { dictation, leave: unmount, start: () => act(() => dictation().start(['Top field'])) };
}

test('shows words, levels and time while the farmer talks, and gives the words at the end', async () => {
  const { dictation, start } = open();
  expect(await start()).toBe('ok');
  expect(recogniser.asked!.words).toContain('Top field');
  await say('move the');
  await act(async () => recogniser.hear!.onVolume(7.5));
  expect(dictation()).toMatchObject({ recording: true, words: 'move the' });
  expect(dictation().levels).toEqual([...SILENT.slice(1), 0.1 * 0.35 + 0.65]);
  await expect.poll(() => dictation().ms).toBeGreaterThanOrEqual(250);

  recogniser.last = 'move the heifers';
  const { text, ms, error } = await act(() => dictation().stop());
  expect({ text, error }).toEqual({ text: 'move the heifers', error: undefined });
  expect(ms).toBeGreaterThanOrEqual(250);
  expect(dictation()).toMatchObject({ recording: false, ms: 0, levels: SILENT });
});

test('gives the last error where nothing was understood', async () => {
  const { dictation, start } = open();
  await start();
  recogniser.hear!.onError('no-speech');
  expect(await act(() => dictation().stop())).toMatchObject({ text: '', error: 'no-speech' });
});

test('forgets the words of a cancelled talk', async () => {
  const { dictation, start } = open();
  await start();
  await say('move the heifers');
  await act(async () => dictation().cancel());
  expect(recogniser.hear).toBeUndefined();
  expect(dictation()).toMatchObject({ recording: false, words: '' });
  expect(await act(() => dictation().stop())).toMatchObject({ text: '' });
});

test('says once that the phone ended it, and then has the words at hand', async () => {
  const onEnd = vi.fn();
  const { dictation, start } = open(() => onEnd(dictation().recording));
  await start();
  await say('move the heifers');
  await act(async () => recogniser.end());
  expect(onEnd.mock.calls).toEqual([[true]]);
  recogniser.neverEnds = true;
  expect(await act(() => dictation().stop())).toMatchObject({ text: 'move the heifers' });
  expect(onEnd).toHaveBeenCalledTimes(1);
});

test('doesn’t tell of an end that the farmer asked for', async () => {
  const onEnd = vi.fn();
  const { dictation, start } = open(onEnd);
  await start();
  await act(() => dictation().stop());
  await start();
  await act(async () => dictation().cancel());
  expect(onEnd).not.toHaveBeenCalled();
});

test('ends with its screen', async () => {
  const { start, leave } = open();
  await start();
  expect(recogniser.hear).toBeDefined();
  leave();
  expect(recogniser.hear).toBeUndefined();
});

test('listens to nobody when the screen was left while the phone asked for leave', async () => {
  let allow = (_: boolean) => {};
  recogniser.isAllowed = new Promise((answer) => (allow = answer));
  const { dictation, leave } = open();
  const started = dictation().start();
  leave();
  allow(true);
  expect(await started).toBe('ok');
  expect(recogniser.asked).toBeDefined();
  expect(recogniser.hear).toBeUndefined();
});

test.each([
  ['denied', { isAllowed: false }],
  ['failed', { fails: true }],
])('says that it is %s', async (reason, phone) => {
  Object.assign(recogniser, phone);
  const { dictation, start } = open();
  expect(await start()).toBe(reason);
  expect(dictation().recording).toBe(false);
});
