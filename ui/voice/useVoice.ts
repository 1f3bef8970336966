import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { levelOf, newTrace, SILENT } from '@/lib/base/voice';
import { record, type NoRecorder, type Recorder } from '@/lib/device/recorder';
import { hush } from './playing';

/** What was said, and for how long. There is no file where the phone failed to write one. */
export type Recording = { uri: string | null; ms: number };

/** How often the bars move, in ms. */
const TICK = 60;
const STILL = { recording: false, levels: SILENT, ms: 0 };

/**
 * Records the farmer's voice for one screen. It ends with the screen, and nothing is kept then: nobody is recorded without
 * a bar that shows it. `onCut` is given what was said until the phone ended it by itself, as for a call.
 */
export function useVoice(onCut?: (recording: Recording) => unknown) {
  const [shown, show] = useState(STILL);
  const running = useRef<{ recorder: Recorder; began: number; timer: ReturnType<typeof setInterval> }>(null);
  const isOpen = useRef(false);

  const end = useCallback(async (): Promise<Recording | null> => {
    const run = running.current;
    if (!run) return null;
    running.current = null;
    clearInterval(run.timer);
    show(STILL);
    const ms = Date.now() - run.began;
    return { uri: await run.recorder.stop().catch(() => null), ms };
  }, []);

  useFocusEffect(
    useCallback(() => {
      isOpen.current = true;
      return () => {
        isOpen.current = false;
        void end();
      };
    }, [end]),
  );

  const start = async (): Promise<'ok' | NoRecorder> => {
    if (running.current) return 'ok';
    hush(); // or it would be on the recording
    const recorder = await record();
    if (typeof recorder === 'string') return recorder;
    if (!isOpen.current) {
      await recorder.stop().catch(() => {}); // the screen was left while the phone asked for leave
      return 'ok';
    }
    const trace = newTrace();
    const began = Date.now();
    const timer = setInterval(() => {
      const heard = recorder.hear();
      const now = Date.now();
      if (heard) return show({ recording: true, levels: trace.put(levelOf(heard.decibels, now)), ms: now - began });
      void end().then((recording) => recording && onCut?.(recording));
    }, TICK);
    running.current = { recorder, began, timer };
    show({ ...STILL, recording: true });
    return 'ok';
  };

  return { ...shown, start, stop: end, cancel: async () => void (await end()) };
}
