import { loadYearEnd, YearEndSay, type AccountsYear, type YearEndRecord } from './yearEndPack';

/** Nobody knows whether what was sent for a pack arrived. */
export class NoWord extends Error {
  constructor() {
    super(
      "We don't know yet whether it arrived. Your answers are still on this screen: try again when you have signal.",
    );
  }
}

/**
 * Sends what changes a year's pack. Where no answer came, the pack is loaded again, and `find` looks in it for what was to
 * come of the sending, before anybody is told that it failed.
 */
export async function settled<Reply>(
  { from, to }: AccountsYear,
  send: () => Promise<Reply>,
  find: (now: YearEndRecord) => Reply | null | undefined | false,
): Promise<Reply> {
  try {
    return await send();
  } catch (error) {
    if (!(error instanceof YearEndSay) || !error.mayHaveArrived) throw error;
    const now = await loadYearEnd(from, to).catch(() => {
      throw new NoWord();
    });
    const found = find(now);
    if (found) return found;
    throw error.mayHaveArrived === 'later' ? new NoWord() : error;
  }
}
