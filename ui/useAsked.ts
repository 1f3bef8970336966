import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { onSignal } from '@/lib/device/network';

/**
 * What the service host tells, asked on each coming to the screen. Without signal what was known stays until that returns,
 * and `tried` says that there was an answer or none to be had; `failed` that the last asking had none. `keep` puts in what
 * an action of the screen's own was told, and `again` asks once more.
 */
export function useAsked<Answer>(ask: () => Promise<Answer>) {
  const [answer, keep] = useState<Answer>();
  const [{ tried, failed }, setEnd] = useState({ tried: false, failed: false });
  const asking = useRef(() => {});
  useFocusEffect(
    useCallback(() => {
      let here = true;
      let failed = false;
      let signalled = false;
      const find = async (): Promise<void> => {
        failed = signalled = false;
        try {
          const told = await ask();
          if (here) keep(() => told);
        } catch {
          if (signalled && here) return find(); // the signal returned too late for this asking
          failed = true;
        }
        if (here) setEnd({ tried: true, failed });
      };
      void find();
      asking.current = () => void find();
      const stop = onSignal(() => {
        signalled = true;
        if (failed) void find();
      });
      return () => {
        here = false;
        stop();
      };
    }, [ask]),
  );
  const again = () => {
    setEnd({ tried: false, failed: false }); // seen to do something
    asking.current();
  };
  return { answer, tried, failed, keep, again };
}

export type Asked<Answer> = ReturnType<typeof useAsked<Answer>>;
