import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { forgetLastRun, ledgerRun, runSince } from '@/lib/books/ledger/ledgerRun';
import { tell } from '@/lib/device/dialogs';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { useWatched } from '@/ui/kit/useWatched';

/** Sends all papers from a day on. One run at a time, so both ledgers' cards show the same one. */
export function useSendingSince(load: () => Promise<unknown>) {
  const [from, setFrom] = useState('');
  const { progress, result } = useWatched(ledgerRun);
  const isGoing = !!progress;
  useEffect(() => (isGoing ? () => void load() : undefined), [isGoing, load]); // once it has ended
  useEffect(() => forgetLastRun, []);
  const isHere = useRef(false);
  useFocusEffect(
    useCallback(() => {
      isHere.current = true;
      return () => void (isHere.current = false);
    }, []),
  );

  const send = async (provider: LedgerProvider) => {
    const stopped = await runSince(provider, from);
    // Over another screen it says what has stopped.
    if (stopped) await tell(isHere.current ? 'Stopped' : `Sending to ${PROVIDER_LABEL[provider]} stopped`, stopped);
  };
  return { from, setFrom, progress, result, send };
}

export type SendingSince = ReturnType<typeof useSendingSince>;
