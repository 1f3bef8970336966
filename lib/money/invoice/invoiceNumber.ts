import { fmtInvoiceNumber } from '@/lib/base/format';
import { ask } from '@/lib/link/ask';
import { mayHaveGone, Refused } from '@/lib/link/failures';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { write, type Db } from '@/lib/store/db';
import { joinInvoiceSeq, nextInvoiceNumber, setInvoiceSeq } from '@/lib/store/money/invoices';

export type ReserveNumber = {
  ask: { reserve: true; joinCode: string; atLeast: number };
  reply: { seq?: number | string };
};

/** The number of the invoice that is being made: taken when it is first needed, and the same until that one has gone. */
export function numberInHand() {
  let reserved: Promise<string | null> | undefined;
  let counted: string | undefined;

  const reserve = () => {
    const asking = (reserved ??= reserveInvoiceNumber());
    const askAgain = () => void (reserved === asking && (reserved = undefined));
    asking.then((number) => number ?? askAgain(), askAgain);
    return asking;
  };
  return {
    /**
     * To send it under. The service host counts for all phones of a farm, so there is none without its answer: the phone
     * might count to one that another has used. It counts by itself where the host gives it none.
     */
    take: async () => (await reserve()) ?? (counted ??= await nextInvoiceNumber()),
    /** To look at it. Where the host can't be asked, this is the number that comes next, and it isn't used up. */
    look: async () => (await reserve().catch(() => null)) ?? counted ?? fmtInvoiceNumber((await joinInvoiceSeq()) + 1),
    letGo: () => {
      reserved = undefined;
      counted = undefined;
    },
  };
}

/** Has the service host give a number; null where it has no farm for this phone, or says no. */
async function reserveInvoiceNumber() {
  const joinCode = await keptFor();
  if (!joinCode) return null;
  const atLeast = await joinInvoiceSeq();
  const asked = { reserve: true, joinCode, atLeast } as const;
  const { seq } = await ask<ReserveNumber>('/api/invoice', asked, { seconds: 20 }).catch((error) => {
    if (error instanceof Refused && !mayHaveGone(error)) return {} as ReserveNumber['reply'];
    throw error;
  });
  const given = Number(seq);
  if (!Number.isSafeInteger(given) || given <= atLeast) return null;
  await countOnFrom(given);
  return fmtInvoiceNumber(given);
}

/** Makes the next number at least `n`. */
export const startInvoicesAt = (n: number, open?: Db) => countOnFrom(n - 1, open);

/** Has this phone's count stand at `seq`, unless it has come that far already or that is no number to count from. */
const countOnFrom = (seq: number, open?: Db) =>
  write(async (db) => {
    if (Number.isSafeInteger(seq) && seq > (await joinInvoiceSeq(db))) await setInvoiceSeq(seq, db);
  }, open);
