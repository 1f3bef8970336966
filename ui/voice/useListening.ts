import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { newTrace, SILENT } from '@/lib/base/voice';
import type { NoRecorder } from '@/lib/device/recorder';
import { hush } from './playing';

/** What listens to the farmer, from when the phone is ready. */
export type Listener<Said> = {
  /** Settles once the phone listens no longer, also when it ended that by itself. */
  ended: Promise<unknown>;
  /** Ends it and gives what was said. */
  stop: () => Promise<Said>;
  /** Ends it, and nothing is kept. */
  cancel: () => unknown;
};

export type Ear = {
  /** Whether the farmer still waits for it: the phone may ask for leave first, and take its time. */
  isWanted: () => boolean;
  /** Takes how loud it is, from 0 to 1. */
  onLevel: (level: number) => void;
};

type Run<Said> = {
  listener?: Listener<Said>;
  began: number;
  timer?: ReturnType<typeof setInterval>;
  /** Ends it, and what was said isn't lost. */
  cut?: () => Promise<void>;
};

/** How often the time moves on, in ms. */
const TICK = 250;
const STILL = { recording: false, levels: SILENT, ms: 0 };

/**
 * Listens to the farmer for one screen, by whatever `start` is given. Nobody is listened to without a bar that shows it: it
 * ends with the screen, and nothing is kept then. `onEnd` is given what was said when it was cut short: by the phone, as
 * after a pause or for a call, or by another screen that came in front.
 */
export function useListening<Said extends object>(onEnd?: (said: Said & { ms: number }) => unknown) {
  const [shown, show] = useState(STILL);
  const latest = useRef<Run<Said>>(null);
  const isOpen = useRef(true); // a button can be pressed before the effect below has run

  const end = useCallback(() => {
    const run = latest.current;
    latest.current = null;
    clearInterval(run?.timer);
    show(STILL);
    return run;
  }, []);
  const cancel = useCallback(async () => void (await end()?.listener?.cancel()), [end]);

  useEffect(() => () => void cancel(), [cancel]); // stands first, as the next one ends it too
  useFocusEffect(
    useCallback(() => {
      isOpen.current = true;
      return () => {
        isOpen.current = false;
        void (latest.current?.cut ?? cancel)();
      };
    }, [cancel]),
  );

  /** Gives null where nobody was listened to. */
  const stop = async () => {
    const run = end();
    if (!run?.listener) return null;
    const ms = Date.now() - run.began;
    return { ...(await run.listener.stop()), ms };
  };

  const start = async (listen: (ear: Ear) => Promise<Listener<Said> | NoRecorder>): Promise<'ok' | NoRecorder> => {
    if (latest.current || !isOpen.current) return 'ok';
    hush(); // or it would be taken for the farmer's words
    const run: Run<Said> = { began: 0 };
    const isWanted = () => latest.current === run;
    latest.current = run;
    const trace = newTrace();
    const listener = await listen({
      isWanted,
      onLevel: (level) => isWanted() && show((now) => ({ ...now, levels: trace.put(level) })),
    });
    const hasFailed = typeof listener === 'string';
    if (!isWanted()) {
      if (!hasFailed) await listener.cancel(); // the screen was left while the phone got ready
      return 'ok';
    }
    if (hasFailed) {
      end();
      return listener;
    }
    const began = Date.now();
    const timer = setInterval(() => show((now) => ({ ...now, ms: Date.now() - began })), TICK);
    const cut = async () => {
      const said = isWanted() && (await stop());
      if (said) onEnd?.(said);
    };
    Object.assign(run, { listener, began, timer, cut });
    show((now) => ({ ...now, recording: true }));
    void listener.ended.then(cut);
    return 'ok';
  };

  return { ...shown, start, stop, cancel };
}
