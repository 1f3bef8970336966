import { toIsoDay } from '@/lib/base/format';
import { listIn, maybe, oneOf, shape, textIn, timeIn, wordsIn, yesNoIn, type Reader } from '@/lib/base/shape';
import { select, selectOne, write, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { meta, metaOrNone, setMeta } from '@/lib/store/meta';
import { takeRows } from '@/lib/store/pulled';
import type { Row } from '@/lib/store/schema';

/** What the phone knows of the farm's accounting ledger without asking the service host, which does the work with it. */

export const PROVIDER_LABEL = { xero: 'Xero', quickbooks: 'QuickBooks' } as const;

export type LedgerProvider = keyof typeof PROVIDER_LABEL;
export type LedgerKind = 'invoice' | 'bill' | 'receipt';
export type LedgerSentState = Row<
  'ledger_sent',
  { kind: LedgerKind; provider: LedgerProvider; status: 'sent' | 'failed' | null }
>;

type ConnectedLedger = { provider: LedgerProvider; org: string; ok: boolean };
export type LedgerPayment = { kind: string; id: string; paidOn: string | null; at: string };

/** The service host's ledger state, as every pull brings it. */
export type LedgerUpdate = { connected?: ConnectedLedger[]; sent?: LedgerSentState[]; paid?: LedgerPayment[] };

/**
 * Takes over the service host's ledger state, in silence: the next sync carries the paid marks on. What was sent from this
 * phone since `askedAt` isn't in it yet.
 */
export const applyLedgerFromServer = (ledger: LedgerUpdate | null | undefined, askedAt = nowIso(), open?: Db) =>
  write(async (db) => {
    if (!ledger) return;
    const connected = connectedIn(ledger.connected ?? []);
    if (connected) await noteConnected(connected, db);
    if (Array.isArray(ledger.sent))
      await takeSent(
        ledger.sent.filter((row) => !!row?.id),
        askedAt,
        db,
      );
    await takePayments(paidIn(ledger.paid) ?? [], db);
  }, open);

const connectedIn: Reader<ConnectedLedger[]> = listIn(
  shape({ provider: oneOf(['xero', 'quickbooks']), org: wordsIn, ok: yesNoIn }),
);
const paidIn: Reader<LedgerPayment[]> = listIn(
  shape({ kind: textIn, id: textIn, paidOn: maybe<string | null>(textIn, null), at: timeIn }),
);

const keyOf = ({ kind, id, provider }: LedgerSentState) => JSON.stringify([kind, id, provider]);

/** Makes the table hold what the service host lists, touching only what differs: every pull brings the whole list. */
async function takeSent(sent: LedgerSentState[], askedAt: string, db: Db) {
  const theirs = new Map(sent.map((row) => [keyOf(row), row]));
  for (const row of await select<LedgerSentState>(db, 'SELECT * FROM ledger_sent')) {
    const their = theirs.get(keyOf(row));
    // What this phone noted since counts, unless the service host knows of a later send.
    const isNewer = !!row.at && row.at > askedAt && row.at > (their?.at ?? '');
    if (isNewer) theirs.delete(keyOf(row));
    else if (!their)
      await db.run(
        'DELETE FROM ledger_sent WHERE kind = ? AND id = ? AND provider = ?',
        row.kind,
        row.id,
        row.provider,
      );
    else if ((Object.keys(row) as (keyof LedgerSentState)[]).every((column) => (their[column] ?? null) === row[column]))
      theirs.delete(keyOf(row));
  }
  await takeRows('ledger_sent', [...theirs.values()], db);
}

/** Marks what the ledger recorded as paid since the last pull; what is paid already stays as it is. */
async function takePayments(paid: LedgerPayment[], db: Db) {
  const seen = await meta('ledgerPaidAt', db);
  const fresh = paid.filter(({ at }) => at > seen);
  for (const { kind, id, paidOn } of fresh) {
    const table = kind === 'invoice' ? 'invoices' : kind === 'bill' ? 'bills' : null;
    if (!table) continue;
    await db.run(
      `UPDATE ${table} SET paid = 1, paidOn = COALESCE(NULLIF(paidOn, ''), ?) WHERE id = ? AND paid = 0`,
      toIsoDay(paidOn),
      id,
    );
  }
  const newest = fresh.reduce((last, { at }) => (at > last ? at : last), seen);
  if (newest !== seen) await setMeta('ledgerPaidAt', newest, db);
}

/** The ledgers whose link works. */
export const connectedLedgers = async (open?: Db) =>
  (connectedIn(await metaOrNone('ledgerConnected', open)) ?? []).filter(({ ok }) => ok);

export const noteConnected = (connected: ConnectedLedger[], open?: Db) => setMeta('ledgerConnected', connected, open);

/** How a record's send went; where it went to two ledgers, the one that has it. */
export const sentState = async (kind: LedgerKind, recordId: string, open?: Db) =>
  (await selectOne<Pick<LedgerSentState, 'provider' | 'status' | 'error' | 'number'>>(
    open,
    `SELECT provider, status, error, number FROM ledger_sent WHERE kind = ? AND id = ?
     ORDER BY status = 'sent' DESC, number IS NULL LIMIT 1`,
    kind,
    recordId,
  )) ?? null;

/** Ends the question before a paper is deleted: that is no news for a ledger, where it stays beside what comes in its place. */
export async function ledgerKeeps(kind: LedgerKind, recordId: string) {
  const sent = await sentState(kind, recordId).catch(() => null);
  const isThere = sent?.status === 'sent' || sent?.number;
  return isThere ? ` It stays in ${PROVIDER_LABEL[sent.provider]}: delete it there too.` : '';
}

/** All that went to a ledger, or was refused by it. */
export const sendsTo = (provider: LedgerProvider, open?: Db) =>
  select<LedgerSentState>(open, 'SELECT * FROM ledger_sent WHERE provider = ?', provider);

/**
 * Notes a send made from this phone, with the ledger's message where it failed. What has a number there keeps it: refused
 * this time, it is still in the ledger as it went before.
 */
export const noteSent = (
  kind: LedgerKind,
  recordId: string,
  provider: LedgerProvider,
  went: boolean,
  error: string | null,
  open?: Db,
) =>
  write(
    (db) =>
      db.run(
        `INSERT INTO ledger_sent (kind, id, provider, at, status, error) VALUES (?, ?, ?, ?, ?, ?)
         ON CONFLICT (kind, id, provider) DO UPDATE
           SET at = excluded.at, status = excluded.status, error = excluded.error`,
        kind,
        recordId,
        provider,
        nowIso(),
        went ? 'sent' : 'failed',
        error,
      ),
    open,
  );
