import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { listen, type Listening } from '@/lib/assistant/listen';
import { newTrace, SILENT } from '@/lib/base/voice';
import type { NoRecorder } from '@/lib/device/recorder';
import { hush } from './playing';

/** What was understood, for how long the farmer talked, and the last thing that the recogniser complained of. */
export type Dictated = { text: string; ms: number; error?: string };

type Talk = { run: Listening; began: number; timer: ReturnType<typeof setInterval>; errors: string[] };

/** How often the time moves on, in ms. */
const TICK = 250;
const STILL = { recording: false, levels: SILENT, ms: 0, isOver: false };

/**
 * Turns the farmer's speech into words for one screen, while they talk. It ends with the screen: nobody is listened to
 * without a bar that shows it. `onEnd` hears that the phone ended it by itself, as after a pause: the caller then stops it and
 * takes the words, as if the farmer had.
 */
export function useDictation(onEnd?: () => unknown) {
  const [{ isOver, ...shown }, show] = useState(STILL);
  const [words, setWords] = useState('');
  const running = useRef<Talk>(null);
  /** Counts the talks, so that one whose start was overtaken isn't taken up. */
  const latest = useRef(0);
  const tellEnd = useEffectEvent(() => onEnd?.());
  useEffect(() => {
    if (isOver) tellEnd();
  }, [isOver]);

  const end = useCallback(() => {
    latest.current++;
    const talk = running.current;
    running.current = null;
    clearInterval(talk?.timer);
    show(STILL);
    return talk;
  }, []);

  const isOpen = useRef(false);
  useFocusEffect(
    useCallback(() => {
      isOpen.current = true;
      return () => {
        isOpen.current = false;
        end()?.run.cancel();
      };
    }, [end]),
  );

  const start = async (hints: readonly string[] = []): Promise<'ok' | NoRecorder> => {
    if (running.current || !isOpen.current) return 'ok';
    hush(); // or it would be taken for the farmer's words
    setWords('');
    const mine = ++latest.current;
    const isMine = () => mine === latest.current;
    const trace = newTrace();
    const errors: string[] = [];
    const run = await listen({
      hints,
      onWords: (heard) => isMine() && setWords(heard),
      onLevel: (level) => isMine() && show((now) => ({ ...now, levels: trace.put(level) })),
      onError: (code) => errors.push(code),
    });
    if (typeof run === 'string') return run;
    if (!isMine()) {
      run.cancel(); // the screen was left while the phone asked for leave
      return 'ok';
    }
    const began = Date.now();
    const timer = setInterval(() => show((now) => ({ ...now, ms: Date.now() - began })), TICK);
    running.current = { run, began, timer, errors };
    show((now) => ({ ...now, recording: true }));
    void run.ended.then(() => isMine() && show((now) => ({ ...now, isOver: true })));
    return 'ok';
  };

  const stop = async (): Promise<Dictated> => {
    const talk = end();
    if (!talk) return { text: '', ms: 0 };
    const ms = Date.now() - talk.began;
    const text = await talk.run.stop();
    return { text, ms, error: talk.errors.at(-1) };
  };

  const cancel = () => {
    end()?.run.cancel();
    setWords('');
  };

  return { ...shown, words, start, stop, cancel };
}
