import { listOf } from '@/lib/base/json';
import { textIn, type Reader } from '@/lib/base/shape';
import type { Farm } from '@/lib/link/actions';
import { call, getFarmCode } from '@/lib/link/call';
import { understood } from '@/lib/link/failures';
import { inTurn, stillWanted } from '@/lib/link/sync/turns';
import { writeFor } from '@/lib/link/writeFor';
import { notifyChange, selectOne, write } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { meta, setMeta } from '@/lib/store/meta';
import { readRow } from '@/lib/store/pulled';
import { insertIfNew } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

declare module '@/lib/link/actions' {
  interface SyncActions {
    billAddress: { ask: Farm; reply: { address?: string } };
    bills: { ask: Farm; reply: { bills?: Emailed[] } };
  }
}

/** The address to which suppliers send the farm's bills; null while the farm has no backup. */
export async function getBillAddress(): Promise<string | null> {
  const stored = addressIn(await meta('billAddress'));
  if (stored) return stored;
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  const address = understood(addressIn((await call({ action: 'billAddress', joinCode })).address));
  await writeFor(joinCode, (db) => setMeta('billAddress', address, db));
  return address;
}

const addressIn: Reader<string> = (value) => {
  const text = textIn(value);
  return text && /^[^\s@]+@[^\s@]+$/.test(text) ? text : undefined;
};

type Emailed = Partial<Row<'bills'>>;

/**
 * Brings in the bills that the service host has read from e-mails, for the farmer to check; gives how many are new. Copies of
 * kept bills go at the end of the run that follows, since another phone may have deleted the kept one.
 */
export const fetchEmailedBills = () =>
  inTurn(async (signal) => {
    const joinCode = await getFarmCode();
    if (!joinCode) return 0;
    const { bills } = await call({ action: 'bills', joinCode }, { signal });
    let count = 0;
    for (const bill of listOf(bills)) {
      stillWanted(signal);
      count += await addEmailed(readRow('bills', bill));
    }
    if (count) notifyChange();
    return count;
  });

/**
 * A bill that is here already stays as the farmer has it, and one deleted here doesn't come back. One without a payee
 * or a due day is passed over.
 */
const addEmailed = (bill: Emailed | null) =>
  write(async (db) => {
    const id = bill?.id;
    if (!id || (await selectOne(db, "SELECT 1 FROM pending_deletes WHERE tbl = 'bills' AND id = ?", id))) return 0;
    return insertIfNew(db, 'bills', {
      id,
      payee: bill.payee!,
      amount: bill.amount,
      dueDate: bill.dueDate!,
      paid: bill.paid ?? 0,
      confirmed: 0,
      source: bill.source ?? 'email',
      sender: bill.sender,
      subject: bill.subject,
      reference: bill.reference,
      docPath: bill.docPath,
      vat: bill.vat,
      category: bill.category,
      billedOn: bill.billedOn,
      createdAt: bill.createdAt ?? nowIso(),
    });
  });
