/**
 * The three ways in which a request fails. What follows from one depends on which it was: a return that was never sent
 * can be sent again, one that got no answer may have been filed.
 */

/** What a lost signal, a dead connection and a time-out are called, whatever words the platform has for them. */
export const NO_SIGNAL = 'Network request failed';

/** It never left this phone: there was no connection, no key to ask with, or no farm to ask for. */
export class NotSent extends Error {
  constructor(cause?: unknown) {
    super(cause instanceof Error ? cause.message : NO_SIGNAL, { cause });
  }
}

/** The service host said no, and its `reply` says why, mostly in `error`. */
export class Refused extends Error {
  constructor(
    readonly status: number,
    readonly reply: { error?: string } & Record<string, unknown> = {},
  ) {
    super(typeof reply.error === 'string' && reply.error ? reply.error : `HTTP ${status}`);
  }
}

/** Nothing came back that can be read: it may have arrived, and been acted on. */
export class NoAnswer extends Error {
  /** The status, if an answer came: not the service host's own, as the page that a hotel's Wi-Fi shows first. */
  readonly status?: number;
  /** The connection was there, and silent for all the time that the request had. */
  readonly isLate: boolean;

  constructor({ status, isLate = false }: { status?: number; isLate?: boolean } = {}) {
    super(status === undefined ? NO_SIGNAL : `HTTP ${status}`);
    this.status = status;
    this.isLate = isLate;
  }
}

/** What was read of an answer: one of another shape than it should have is none. */
export function understood<Answer>(answer: Answer | undefined): Answer {
  if (answer === undefined) throw new NoAnswer({ status: 200 });
  return answer;
}

/** Whether there was no signal, or it went while the answer was awaited. */
export const isOffline = (error: unknown) =>
  error instanceof NotSent || (error instanceof NoAnswer && !error.isLate && !error.status);

/** Whether the service host refused in these words: for some refusals it has no other sign. */
export const isRefusedAs = (error: unknown, words: string) =>
  error instanceof Refused && error.message.toLowerCase().includes(words.toLowerCase());

/** Whether no farm has the code: it was mistyped, or the farm is closed. */
export const isUnknownFarm = (error: unknown) => isRefusedAs(error, 'Unknown farm code');

/** The service host's own words; a machine in between has none, or something else in their place. */
export const saidBy = ({ reply: { error } }: Refused) => (typeof error === 'string' ? error : '');

/** Whether the request may have been acted on: a machine in between that failed doesn't know what became of it. */
export const mayHaveGone = (error: unknown) =>
  error instanceof Refused ? error.status >= 500 && !saidBy(error) : !(error instanceof NotSent);
