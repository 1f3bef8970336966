import { mayHaveArrived, type MayHaveArrived } from '@/lib/books/mayHaveArrived';
import { ask } from '@/lib/link/ask';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { READ, type LedgerActions, type LedgerPaperResult } from './ledgerActions';

/** What became of the papers in a run. */
export type LedgerSendSummary = {
  sent: number;
  failed: LedgerPaperResult[];
  /** How many are still to go. */
  remaining?: number;
  /** More may have gone: the last answer was lost, and nothing tells yet what came of it. */
  isOpen?: boolean;
};

/** Why a ledger couldn't be asked or told something, in words for the farmer. */
export class LedgerSay extends Error {
  constructor(
    message: string,
    /** The service host's own code, "offline", or the HTTP status as "http_500". */
    readonly code: string,
    readonly mayHaveArrived: MayHaveArrived = false,
    /** What went before a run broke off, and what was held back. */
    readonly summary?: LedgerSendSummary,
  ) {
    super(message);
  }
}

/** Nothing came back that says what happened. `why` is the message without what follows from it. */
export class Unheard extends LedgerSay {
  constructor(
    readonly why: string,
    code: string,
    mayHaveArrived: MayHaveArrived,
  ) {
    super(`${why} Nothing was sent.`, code, mayHaveArrived);
  }
}

export const noSignal = (mayHaveArrived: MayHaveArrived = false) =>
  new Unheard('Needs signal.', 'offline', mayHaveArrived);

/** Asks one action. Each is about the farm that this phone made or joined last. */
export async function call<A extends keyof LedgerActions>(
  provider: LedgerProvider,
  action: A,
  fields: LedgerActions[A]['ask'],
  seconds?: number,
): Promise<LedgerActions[A]['reply']> {
  type Asked = { ask: object; reply: LedgerActions[A]['reply'] };
  const reply = await ask<Asked>(`/api/${provider}`, { action, ...fields }, { seconds }).catch((error) => {
    if (error instanceof Refused) {
      const { say, error: code, results } = error.reply;
      if (results) return error.reply; // papers that a ledger refused are an answer, whatever the status
      if (say && typeof say === 'string') throw new LedgerSay(say, code || `http_${error.status}`);
      throw failure(provider, error.status, code);
    }
    if (error instanceof NoAnswer && error.status) throw failure(provider, error.status);
    throw noSignal(error instanceof NoAnswer && mayHaveArrived(error));
  });
  return needed(provider, READ[action](reply));
}

const failure = (provider: LedgerProvider, status: number, code?: string) =>
  new Unheard(
    `${PROVIDER_LABEL[provider]} isn't answering just now.`,
    code || `http_${status}`,
    mayHaveArrived({ status }),
  );

/** A part of a reply that can't be done without. */
export function needed<Part>(provider: LedgerProvider, part: Part | null | undefined): Part {
  if (part == null) throw failure(provider, 200);
  return part;
}
