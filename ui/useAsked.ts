import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { onSignal } from '@/lib/device/network';

/**
 * What the service host tells, asked on each coming to the screen. Without signal what was known stays until that returns,
 * and `tried` says that there was an answer or none to be had. `keep` puts in what an action of the screen's own was told.
 */
export function useAsked<Answer>(ask: () => Promise<Answer>) {
  const [answer, keep] = useState<Answer>();
  const [tried, setTried] = useState(false);
  useFocusEffect(
    useCallback(() => {
      let here = true;
      let failed = false;
      const find = () => {
        failed = false;
        ask()
          .then((told) => here && keep(() => told))
          .catch(() => (failed = true))
          .finally(() => here && setTried(true));
      };
      find();
      const stop = onSignal(() => failed && find());
      return () => {
        here = false;
        stop();
      };
    }, [ask]),
  );
  return { answer, tried, keep };
}

export type Asked<Answer> = ReturnType<typeof useAsked<Answer>>;
