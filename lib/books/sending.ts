import { HmrcSay } from './hmrc';

/**
 * Whatever tells HMRC something goes through `sendToHmrc`, so that "Nothing was sent" is said only when it is known. An
 * answer can be lost after HMRC had what was sent; then it is asked how things stand, before anybody is told anything.
 *
 * On a screen, `useHmrc` in ui/books brings both the load and the sending:
 *
 *   const { told, send } = useHmrc('income tax', askYear);
 *   try {
 *     await send(() => itsaYePeriods(taxYear), (now) => now.year.periods?.sentAt !== told.year.periods?.sentAt);
 *     // HMRC has it, whether the answer came or not
 *   } catch (error) {
 *     await tellNotSent(error);
 *   }
 */

export type Tax = 'vat' | 'income tax';

type Sending<Reply, Now> = {
  send: () => Promise<Reply>;
  /** Asks how things stand. */
  load: () => Promise<Now>;
  /** Whether what was sent is there; undefined where that can't be told from how things stand. */
  hasArrived: (now: Now) => boolean | undefined;
};

/** Gives the reply, or how things stand `now` where what was sent arrived and only its answer was lost. */
export async function sendToHmrc<Reply, Now>(tax: Tax, { send, load, hasArrived }: Sending<Reply, Now>) {
  try {
    return { reply: await send() };
  } catch (error) {
    if (!(error instanceof HmrcSay) || !error.mayHaveArrived) throw error;
    const now = await load().catch(() => {
      throw keepOpen(tax, new NotKnown(false));
    });
    const arrived = hasArrived(now);
    if (arrived) return { now };
    if (arrived === undefined || error.mayHaveArrived === 'later') throw new NotKnown(true);
    throw error;
  }
}

/** HMRC may have it, or not. */
export class NotKnown extends Error {
  constructor(
    /** It is known how things stand, and that doesn't tell. Otherwise nothing more may be sent before that is known. */
    readonly hasLooked: boolean,
  ) {
    super(
      hasLooked
        ? "No answer came back, so we can't tell whether HMRC has it. Look in your HMRC online account before you send it again."
        : "No answer came back to what you sent last, so we don't know yet whether HMRC has it. Try again when you have signal. Nothing more is sent until we know.",
    );
  }
}

/** What is known of each tax's last sending as long as nobody can see how things stand since. */
const open = new Map<Tax, Error>();

function keepOpen<Known extends Error>(tax: Tax, known: Known) {
  open.set(tax, known);
  return known;
}

/** It has arrived, but how things stand since couldn't be asked. */
export const arrivedUnseen = (tax: Tax) =>
  keepOpen(
    tax,
    new Error("HMRC has what you sent last, but we can't show how things stand now. Try again when you have signal."),
  );

/** HMRC's answers about a tax come again: its screens show how things stand. They tell nothing of the other one. */
export const heard = (tax: Tax) => void open.delete(tax);

/** Why an asking failed. As long as a sending is open, also the other tax's, "Nothing was sent" would be read as said of that. */
export const whyUnheard = (tax: Tax, error: Error) => (open.get(tax) ?? [...open.values()][0] ?? error).message;
