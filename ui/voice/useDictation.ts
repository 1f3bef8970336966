import { useState } from 'react';
import { listen } from '@/lib/assistant/listen';
import type { NoRecorder } from '@/lib/device/recorder';
import { useListening, type Ear, type Listener } from './useListening';

/** What was understood, and the last thing that the recogniser complained of. */
type Words = { text: string; error?: string };

/** The same, and for how long the farmer talked. */
export type Dictated = Words & { ms: number };

/**
 * Turns the farmer's speech into words for one screen, while they talk; `hints` are words that it may meet. `onEnd` is given
 * what was understood when the phone ended it by itself.
 */
export function useDictation(onEnd?: (said: Dictated) => unknown) {
  const [words, setWords] = useState('');
  const { start, ...listening } = useListening<Words>(onEnd);

  const dictate = async (hints: readonly string[], ear: Ear): Promise<Listener<Words> | NoRecorder> => {
    setWords('');
    let error: string | undefined;
    const run = await listen({
      ...ear,
      hints,
      onWords: (heard) => ear.isWanted() && setWords(heard),
      onError: (code) => (error = code),
    });
    if (typeof run === 'string') return run;
    return { ...run, stop: async () => ({ text: await run.stop(), error }) };
  };

  return {
    ...listening,
    words,
    start: (hints: readonly string[] = []) => start((ear) => dictate(hints, ear)),
  };
}
