import { getFarmCode } from '@/lib/link/call';
import { NoAnswer, NotSent } from '@/lib/link/failures';
import { syncNow } from '@/lib/link/sync/sync';
import { noteSent, PROVIDER_LABEL, sendsTo, type LedgerKind, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import type { LedgerPaper, LedgerPaperResult, LedgerSendResult } from './ledgerActions';
import { call, LedgerSay, noSignal, Unheard, type LedgerSendSummary } from './ledgerSay';

/**
 * Sends papers to a ledger. It knows each by its kind and id, so what is sent again is changed there and never booked
 * twice. "Nothing was sent" is said only when it is known: where an answer was lost, a sync brings what arrived.
 */

/** A ledger takes its time, above all over photos. */
const SECONDS = 120;
const BATCH = 10;
const MOST_BATCHES = 200;

const keyOf = ({ kind, id }: LedgerPaper) => `${kind}:${id}`;

/**
 * Brings the service host the records as they stand here, else the ledger would get an old sum. Gives what tells, by
 * another sync, which papers the ledger took or refused since.
 */
async function startSending(provider: LedgerProvider) {
  await syncNow().catch((error) => {
    if (error instanceof NotSent || (error instanceof NoAnswer && !error.status)) throw noSignal();
    const label = PROVIDER_LABEL[provider];
    throw new LedgerSay(
      `Your newest records couldn't go first, so nothing went to ${label}. Try again in a minute.`,
      'sync',
    );
  });
  const before = new Map((await sendsTo(provider)).map((paper) => [keyOf(paper), paper.at]));
  return async (): Promise<LedgerPaperResult[]> => {
    await syncNow();
    const now = await sendsTo(provider);
    return now
      .filter((paper) => paper.at !== before.get(keyOf(paper)))
      .map(({ kind, id, status, error }) => ({ kind, id, ok: status === 'sent', say: error ?? undefined }));
  };
}

/** Notes what the ledger said of a paper, for its row to show until the next sync. */
const note = (provider: LedgerProvider, { kind, id, ok, say }: LedgerPaperResult) =>
  noteSent(kind, id, provider, ok, ok ? '' : (say ?? '')).catch(() => {});

/** Sends one paper as it stands on this phone. It never fails: `say` tells why the ledger hasn't got it. */
export async function sendOne(provider: LedgerProvider, kind: LedgerKind, id: string): Promise<LedgerSendResult> {
  try {
    const arrivals = await startSending(provider);
    try {
      const result = await call(provider, 'send', { kind, id }, SECONDS);
      await note(provider, { ...result, kind, id });
      return result;
    } catch (error) {
      if (!(error instanceof LedgerSay) || !error.mayHaveArrived) throw error;
      const arrived = await arrivals().catch(() => undefined);
      const own = arrived?.find((paper) => keyOf(paper) === keyOf({ kind, id }));
      if (own) return own;
      if (arrived && error.mayHaveArrived !== 'later') throw error;
      const label = PROVIDER_LABEL[provider];
      return {
        ok: false,
        mayHaveIt: true,
        say: `No answer came back, so ${label} may have it. Send it again: it won't be there twice.`,
      };
    }
  } catch (error) {
    return { ok: false, say: error instanceof LedgerSay ? error.message : '' };
  }
}

/**
 * Sends all papers from a day on that the ledger hasn't got, a batch at a time, and tells after each how many are done,
 * and of how many. A run that breaks off throws a `LedgerSay` with the `summary` until then.
 */
export async function sendSince(
  provider: LedgerProvider,
  from: string,
  onBatch?: (done: number, total?: number) => void,
): Promise<LedgerSendSummary> {
  const farm = await getFarmCode();
  const arrivals = await startSending(provider);
  const run: LedgerSendSummary = { sent: 0, failed: [] };
  const counted = new Set<string>();
  const count = (result: LedgerPaperResult) => {
    counted.add(keyOf(result));
    if (result.ok) run.sent++;
    else run.failed.push(result);
  };

  for (let batch = 0; batch < MOST_BATCHES; batch++) {
    if ((await getFarmCode()) !== farm) throw new LedgerSay('This phone is on another farm now.', 'farm', false, run);
    try {
      const skip = run.failed.map(keyOf);
      const reply = await call(provider, 'sendSince', { from, limit: BATCH, skip }, SECONDS);
      const { results } = reply;
      for (const result of results) {
        count(result);
        await note(provider, result);
      }
      run.remaining = reply.remaining;
      const done = run.sent + run.failed.length;
      onBatch?.(done, reply.remaining === undefined ? undefined : done + reply.remaining);
      if (!reply.remaining || !results.length) break;
    } catch (error) {
      if (!(error instanceof LedgerSay)) throw error;
      throw await brokenOff(error);
    }
  }
  await countUnseen().catch(() => {});
  return run;

  /** Counts what went without an answer: that may be lost, and a browser then sends the same request again by itself. */
  async function countUnseen() {
    const unseen = (await arrivals()).filter((paper) => !counted.has(keyOf(paper)));
    unseen.forEach(count);
    return unseen.length;
  }

  /** Finds out what went with a batch that got no answer, and says only what is known. */
  async function brokenOff(error: LedgerSay) {
    const { message, code, mayHaveArrived } = error;
    const stopped = (say: string, summary = run) => new LedgerSay(say, code, mayHaveArrived, summary);
    if (!(error instanceof Unheard)) return stopped(message);
    const { why } = error;
    if (mayHaveArrived) {
      const unseen = await countUnseen().catch(() => null);
      const open = { ...run, remaining: undefined, isOpen: true };
      if (unseen === null) return stopped(`${why} Send again when you have signal: nothing goes twice.`, open);
      if (mayHaveArrived === 'later') return stopped(`${why} Send again in a minute: nothing goes twice.`, open);
      if (run.remaining) run.remaining = Math.max(0, run.remaining - unseen);
    }
    return stopped(counted.size ? `${why} What went is kept.` : message);
  }
}
