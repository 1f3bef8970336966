import { watched } from '@/lib/base/watched';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';
import { LedgerSay, sendSince, type LedgerSendSummary } from './ledgerLink';

type Run = {
  /** Given while it goes. */
  progress?: { done: number; total?: number };
  /** What became of the last one. */
  result?: LedgerSendSummary;
};

/** The run that sends a ledger all papers since a day. It goes on while its screen is left, and no other begins meanwhile. */
export const ledgerRun = watched<Run>({});

/** Gives why the run stopped before its end, in words for the farmer. */
export async function runSince(provider: LedgerProvider, from: string) {
  if (ledgerRun.get().progress) return undefined;
  ledgerRun.set({ progress: { done: 0 } });
  try {
    const result = await sendSince(provider, from, (done, total) => ledgerRun.set({ progress: { done, total } }));
    ledgerRun.set({ result });
    return undefined;
  } catch (error) {
    const { summary, message } = error instanceof LedgerSay ? error : {};
    ledgerRun.set({ result: summary });
    return message || 'Try again in a minute. What went is kept.';
  }
}

/** For when the screen is left: what it said of the last run is old news by the next visit. */
export const forgetLastRun = () => {
  if (!ledgerRun.get().progress) ledgerRun.set({});
};
