import { watched } from '@/lib/base/watched';
import type { Words } from '@/lib/device/dialogs';
import { follow } from '@/lib/store/follow';
import {
  connectedLedgers,
  PROVIDER_LABEL,
  sendsTo,
  type LedgerKind,
  type LedgerProvider,
  type LedgerSentState,
} from '@/lib/store/money/ledgerSent';
import { sendOne, type LedgerSendResult } from './ledgerLink';

/**
 * How the farm's papers stand in its ledger, for the link on each row of the money lists. A month may have hundreds of
 * rows, so they share one reading.
 */

/** How things stand in the first ledger that works; without one there is no provider. */
type Sends = { provider?: LedgerProvider; states: ReadonlyMap<string, LedgerSentState['status']> };

export const sends = watched<Sends>({ states: new Map() });

/** The papers on their way: a row that scrolls out of sight and back must not offer to send its paper a second time. */
export const underway = watched<ReadonlySet<string>>(new Set());

export const paperKey = (kind: LedgerKind, id: string) => `${kind} ${id}`;

async function readSends() {
  const provider = (await connectedLedgers())[0]?.provider;
  const rows = provider ? await sendsTo(provider) : [];
  sends.set({ provider, states: new Map(rows.map(({ kind, id, status }) => [paperKey(kind, id), status])) });
  return true;
}

let followers = 0;
let stop = () => {};

/** Keeps `sends` up to date until the function that it returns is called; however many ask for it, it is read once. */
export function followSends() {
  if (!followers++) stop = follow(readSends)();
  return () => {
    if (!--followers) stop();
  };
}

/** Sends a paper, which counts as underway until `sends` tells how that went. */
export async function sendPaper(provider: LedgerProvider, kind: LedgerKind, id: string) {
  const key = paperKey(kind, id);
  underway.set(new Set(underway.get()).add(key));
  try {
    return await sendOne(provider, kind, id);
  } finally {
    await readSends().catch(() => {}); // it is read again before long
    underway.set(new Set([...underway.get()].filter((other) => other !== key)));
  }
}

/** What to tell the farmer of a paper that isn't known to be there. */
export const notThere = (provider: LedgerProvider, { say, mayHaveIt }: LedgerSendResult): Words => [
  mayHaveIt ? 'No answer' : `Not sent to ${PROVIDER_LABEL[provider]}`,
  say || 'Try again in a minute.',
];
