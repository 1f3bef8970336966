import { useState } from 'react';
import { LedgerSay, sendSince, type LedgerSendSummary } from '@/lib/books/ledger/ledgerLink';
import { tell } from '@/lib/device/dialogs';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';

/** Sends all papers from a day on. One run at a time, so both ledgers' cards show the same one. */
export function useSendingSince(load: () => Promise<unknown>) {
  const [from, setFrom] = useState('');
  const [progress, setProgress] = useState<{ done: number; total?: number }>();
  const [result, setResult] = useState<LedgerSendSummary>();

  const send = async (provider: LedgerProvider) => {
    setResult(undefined);
    setProgress({ done: 0 });
    let stopped: string | undefined;
    try {
      setResult(await sendSince(provider, from, (done, total) => setProgress({ done, total })));
    } catch (error) {
      if (error instanceof LedgerSay) setResult(error.summary);
      stopped = (error instanceof LedgerSay && error.message) || 'Try again in a minute. What went is kept.';
    }
    setProgress(undefined);
    const loaded = load();
    if (stopped) await tell('Stopped', stopped);
    await loaded;
  };
  return { from, setFrom, progress, result, send };
}

export type SendingSince = ReturnType<typeof useSendingSince>;
