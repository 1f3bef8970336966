import { selectOne, write } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { meta, setMeta } from '@/lib/store/meta';
import { dropEmailedTwins } from '@/lib/store/money/billMatching';
import { plainRow } from '@/lib/store/pulled';
import { insertIfNew } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import type { Farm } from './actions';
import { ask } from './ask';
import { call, getFarmCode } from './call';
import { Refused } from './failures';
import { inTurn, stillWanted } from './turns';
import { writeFor } from './writeFor';

declare module './actions' {
  interface SyncActions {
    billAddress: { ask: Farm; reply: { address?: string } };
    bills: { ask: Farm; reply: { bills?: Emailed[] } };
  }
}

/** The address to which suppliers send the farm's bills; null while the farm has no backup. */
export async function getBillAddress(): Promise<string | null> {
  const stored = await meta('billAddress');
  if (stored) return stored;
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  const { address } = await call({ action: 'billAddress', joinCode });
  if (address) await writeFor(joinCode, (db) => setMeta('billAddress', address, db));
  return address || null;
}

type Emailed = Partial<Row<'bills'>>;

/** Brings in the bills that the service host has read from e-mails, for the farmer to check; gives how many are new. */
export const fetchEmailedBills = () =>
  inTurn(async (signal) => {
    const joinCode = await getFarmCode();
    if (!joinCode) return 0;
    const { bills } = await call({ action: 'bills', joinCode }, { signal });
    let count = 0;
    for (const bill of Array.isArray(bills) ? bills.map(plainRow) : []) {
      stillWanted(signal);
      count += await addEmailed(bill);
    }
    if (count) count -= await dropEmailedTwins().catch(() => 0);
    return Math.max(0, count);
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

export type ForwardingStatus = { notices: ForwardingNotice[]; duplicates: unknown[]; recent: RecentMail[] | null };

/** Gmail asks whether an account may forward its mail here; `link` is its page to say so. */
export type ForwardingNotice = { id: string; link: string; account?: string | null };

/** A mail to the farm's bills address, and what became of it. */
export type RecentMail = { from: string; subject: string; receivedAt: string; outcome: string };

export type Forwarding = {
  ask: Farm & { action: 'forwarding'; sweep: true; done?: string; recent?: true };
  reply: { notices?: ForwardingNotice[]; duplicates?: unknown[]; recent?: RecentMail[] | null };
};

/** How the forwarding of bills stands; `done` names a notice that the farmer has dealt with. */
export async function mailStatus({
  done,
  recent,
}: { done?: string; recent?: boolean } = {}): Promise<ForwardingStatus> {
  const joinCode = await getFarmCode();
  if (!joinCode) return { notices: [], duplicates: [], recent: null };
  const body: Forwarding['ask'] = { action: 'forwarding', joinCode, sweep: true, done, recent: recent || undefined };
  const reply = await ask<Forwarding>('/api/inbound', body).catch((error) => {
    throw error instanceof Refused ? new Refused(error.status) : error; // its words are not for the farmer
  });
  return {
    notices: Array.isArray(reply.notices) ? reply.notices.flatMap(trusted) : [],
    duplicates: reply.duplicates ?? [],
    recent: reply.recent ?? null,
  };
}

export const forwardingNotices = async (done?: string) => (await mailStatus({ done })).notices;
export const duplicateNotices = async (done?: string) => (await mailStatus({ done })).duplicates;

/** Where Gmail has forwarding confirmed. */
const CONFIRMATION_HOST = process.env.EXPO_PUBLIC_FORWARDING_HOST ?? 'mail-settings.google.com';

/** Notices come out of anyone's e-mails: only one that leads to the mail provider's own page is shown. */
function trusted(notice: ForwardingNotice): ForwardingNotice[] {
  try {
    const { protocol, host, href } = new URL(notice.link);
    return protocol === 'https:' && host === CONFIRMATION_HOST ? [{ ...notice, link: href }] : [];
  } catch {
    return [];
  }
}
