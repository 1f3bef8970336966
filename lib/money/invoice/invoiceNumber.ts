import { fmtInvoiceNumber } from '@/lib/base/format';
import { ask } from '@/lib/link/ask';
import { getFarmCode } from '@/lib/link/call';
import { write, type Db } from '@/lib/store/db';
import { getInvoiceSeq, nextInvoiceNumber, setInvoiceSeq } from '@/lib/store/money/invoices';

export type ReserveNumber = {
  ask: { reserve: true; joinCode: string; atLeast: number };
  reply: { seq?: number | string };
};

/**
 * Takes the number of a new invoice. The service host counts for all phones of a farm; where it can't be asked, the phone
 * counts on by itself.
 */
export async function reserveInvoiceNumber() {
  const seq = await reserveWithHost().catch(() => null);
  return seq ? fmtInvoiceNumber(seq) : nextInvoiceNumber();
}

/** The number of the invoice that is being made: taken when it is first needed, and the same until that one has gone. */
export function numberInHand() {
  let taken: Promise<string> | undefined;
  const letGo = () => void (taken = undefined);
  const take = () => {
    taken ??= reserveInvoiceNumber();
    taken.catch(letGo);
    return taken;
  };
  return { take, letGo };
}

async function reserveWithHost() {
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  const atLeast = await getInvoiceSeq();
  const { seq } = await ask<ReserveNumber>('/api/invoice', { reserve: true, joinCode, atLeast }, { seconds: 20 });
  return (await countOnFrom(Number(seq))) ? Number(seq) : null;
}

/** Makes the next number at least `n`. */
export async function startInvoicesAt(n: number, open?: Db) {
  await countOnFrom(n - 1, open);
}

/** Has this phone's count stand at `seq`; false where it has come that far already, or that is no number to count from. */
const countOnFrom = (seq: number, open?: Db) =>
  write(async (db) => {
    if (!Number.isSafeInteger(seq) || seq <= (await getInvoiceSeq(db))) return false;
    await setInvoiceSeq(seq, db);
    return true;
  }, open);
