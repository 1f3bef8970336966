import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { listen, type Listening } from '@/lib/assistant/listen';
import { newTrace, SILENT } from '@/lib/base/voice';
import type { NoRecorder } from '@/lib/device/recorder';
import { hush } from './playing';

/** What was understood, for how long the farmer talked, and the last thing that the recogniser complained of. */
export type Dictated = { text: string; ms: number; error?: string };

/** A talk from the press of the button; it runs once the phone listens. */
type Talk = { run?: Listening; began: number; timer?: ReturnType<typeof setInterval>; error?: string };

/** How often the time moves on, in ms. */
const TICK = 250;
const STILL = { recording: false, levels: SILENT, ms: 0 };

/**
 * Turns the farmer's speech into words for one screen, while they talk. It ends with the screen, and nothing is kept then:
 * nobody is listened to without a bar that shows it. `onEnd` is given what was understood when the phone ended it by itself,
 * as after a pause.
 */
export function useDictation(onEnd?: (said: Dictated) => unknown) {
  const [shown, show] = useState(STILL);
  const [words, setWords] = useState('');
  const latest = useRef<Talk>(null);
  const isOpen = useRef(false);

  const end = useCallback(() => {
    const talk = latest.current;
    latest.current = null;
    clearInterval(talk?.timer);
    show(STILL);
    return talk;
  }, []);

  useFocusEffect(
    useCallback(() => {
      isOpen.current = true;
      return () => {
        isOpen.current = false;
        end()?.run?.cancel();
      };
    }, [end]),
  );

  /** Gives null where nobody was listened to. */
  const stop = async (): Promise<Dictated | null> => {
    const talk = end();
    if (!talk?.run) return null;
    const ms = Date.now() - talk.began;
    return { text: await talk.run.stop(), ms, error: talk.error };
  };

  const start = async (hints: readonly string[] = []): Promise<'ok' | NoRecorder> => {
    if (latest.current || !isOpen.current) return 'ok';
    hush(); // or it would be taken for the farmer's words
    setWords('');
    const talk: Talk = { began: 0 };
    const isMine = () => latest.current === talk;
    latest.current = talk;
    const trace = newTrace();
    const run = await listen({
      hints,
      isWanted: isMine,
      onWords: (heard) => isMine() && setWords(heard),
      onLevel: (level) => isMine() && show((now) => ({ ...now, levels: trace.put(level) })),
      onError: (code) => (talk.error = code),
    });
    const isRunning = typeof run !== 'string';
    if (!isMine()) {
      if (isRunning) run.cancel(); // the screen was left while the phone got ready
      return 'ok';
    }
    if (!isRunning) {
      end();
      return run;
    }
    const began = Date.now();
    const timer = setInterval(() => show((now) => ({ ...now, ms: Date.now() - began })), TICK);
    Object.assign(talk, { run, began, timer });
    show((now) => ({ ...now, recording: true }));
    void run.ended.then(async () => {
      const said = isMine() && (await stop());
      if (said) onEnd?.(said);
    });
    return 'ok';
  };

  const cancel = () => {
    end()?.run?.cancel();
    setWords('');
  };

  return { ...shown, words, start, stop, cancel };
}
