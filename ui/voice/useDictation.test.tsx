import { act, renderHook } from '@testing-library/react';
import { useLayoutEffect } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { SILENT } from '@/lib/base/voice';
import { recogniser } from '@/lib/device/speech.node';
import { useDictation } from './useDictation';

const asItWas = { ...recogniser };
beforeEach(() => void Object.assign(recogniser, asItWas));

function open() {
  const { result, unmount } = renderHook(() => useDictation());
  const dictation = () => result.current;
  return { dictation, leave: unmount, start: () => act(() => dictation().start(['Top field'])) };
}

test('shows words, levels and time while the farmer talks, and gives the words at the end', async () => {
  const { dictation, start } = open();
  expect(await start()).toBe('ok');
  expect(recogniser.asked!.words).toContain('Top field');
  await act(async () => {
    recogniser.hear!.onResult('move the', false);
    recogniser.hear!.onVolume(7.5);
  });
  expect(dictation()).toMatchObject({ recording: true, words: 'move the' });
  expect(dictation().levels).toEqual([...SILENT.slice(1), 0.1 * 0.35 + 0.65]);
  await expect.poll(() => dictation().ms).toBeGreaterThanOrEqual(250);

  recogniser.last = 'move the heifers';
  const said = await act(() => dictation().stop());
  expect(said).toEqual({ text: 'move the heifers', ms: expect.any(Number), error: undefined });
  expect(said!.ms).toBeGreaterThanOrEqual(250);
  expect(dictation()).toMatchObject({ recording: false, ms: 0, levels: SILENT });
});

test('takes a press that comes as soon as its button is drawn', async () => {
  const { result } = renderHook(() => {
    const dictation = useDictation();
    useLayoutEffect(() => void dictation.start([]));
    return dictation;
  });
  await expect.poll(() => result.current.recording).toBe(true);
});

test('who left while the phone asked for leave isn’t listened to, and doesn’t end the talk of who came back', async () => {
  let allow = (_: boolean) => {};
  recogniser.isAllowed = new Promise((answer) => (allow = answer));
  const { dictation, leave } = open();
  const started = dictation().start(['Left']);
  leave();
  const { dictation: next } = open();
  await act(async () => {
    const startedNext = next().start(['Top field']);
    allow(true);
    expect([await started, await startedNext]).toEqual(['ok', 'ok']);
  });
  expect(recogniser.asked!.words).toContain('Top field');
  expect(recogniser.hear).toBeDefined();
  expect(next().recording).toBe(true);
});
