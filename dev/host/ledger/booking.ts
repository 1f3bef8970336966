import { LEDGERS, type LedgerSendResult } from '@/lib/books/ledger/ledgerActions';
import { PROVIDER_LABEL, type LedgerKind, type LedgerUpdate } from '@/lib/store/money/ledgerSent';
import { first, type Host } from '../host';
import { linkOf, type At, type workingLink } from './links';
import type { Paper } from './papers';

/** What a ledger holds of a paper. `account` is one of its own. */
export type Entry = Pick<Paper, 'kind' | 'id' | 'day' | 'who' | 'total' | 'vat' | 'file'> & {
  account: string;
  isDraft: boolean;
};

type Stored = {
  kind: LedgerKind;
  id: string;
  at: string;
  error: string | null;
  number: string | null;
  entry: string | null;
  paidOn: string | null;
  paidAt: string | null;
};

/** How the sends to the organisation that is linked now went. */
const storedOf = (host: Host, { farm, provider }: At) =>
  host.db
    .prepare('SELECT * FROM ledger_papers WHERE farm = ? AND provider = ? AND org = ? ORDER BY at, rowid')
    .all(farm, provider, linkOf(host, { farm, provider }).org?.id ?? '') as Stored[];

/** What the farm's organisation has in its ledger. */
export const ledgerHolds = (host: Host, at: At) =>
  storedOf(host, at).flatMap(({ entry }) => (entry ? [JSON.parse(entry) as Entry] : []));

/** Knows the bills whose cost is in the ledger already, with the receipt that went before they came. */
export function wentAsReceipt(host: Host, at: At) {
  const held = new Set(ledgerHolds(host, at).map(({ kind, id }) => `${kind} ${id}`));
  return ({ kind, id, receiptId }: Paper) => held.has(`receipt ${receiptId}`) && !held.has(`${kind} ${id}`);
}

/** The papers that the ledger has as they were sent last. */
export const sentTo = (host: Host, at: At) => storedOf(host, at).filter(({ error }) => error === null);

function nextNumber(host: Host, { farm, provider }: At) {
  const sql = 'SELECT COUNT(number) AS taken FROM ledger_papers WHERE farm = ? AND provider = ?';
  const { taken } = first<{ taken: number }>(host.db, sql, farm, provider)!;
  return `MADE-UP-${String(taken + 1).padStart(4, '0')}`;
}

/** Takes a paper into the ledger, or changes it there; or says why the ledger refuses it. */
export function book(host: Host, at: At, link: ReturnType<typeof workingLink>, paper: Paper): LedgerSendResult {
  const { category, isForBill, receiptId, ...booked } = paper;
  const account = link.accounts[category.key] || link.defaults[paper.kind === 'invoice' ? 'sale' : 'purchase'];
  const say = !paper.total
    ? `${paper.who} has no amount. Put it in and send it again.`
    : isForBill
      ? `${paper.who} is the receipt for a bill. Send the bill, or the cost would be there twice.`
      : receiptId && wentAsReceipt(host, at)(paper)
        ? `Its receipt is in ${PROVIDER_LABEL[at.provider]} already. The cost would be there twice.`
        : !account
          ? `"${category.label}" has no account yet. Match it and send it again.`
          : undefined;
  const entry: Entry | undefined = say ? undefined : { ...booked, account: account!, isDraft: link.asDrafts };
  host.db
    .prepare(
      `INSERT INTO ledger_papers (farm, provider, org, kind, id, at, error, number, entry)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
       ON CONFLICT (farm, provider, org, kind, id) DO UPDATE SET at = excluded.at, error = excluded.error,
         number = COALESCE(number, excluded.number), entry = COALESCE(excluded.entry, entry)`,
    )
    .run(
      at.farm,
      at.provider,
      link.org.id,
      paper.kind,
      paper.id,
      new Date().toISOString(),
      say ?? null,
      entry ? nextNumber(host, at) : null,
      entry ? JSON.stringify(entry) : null,
    );
  return say ? { ok: false, say } : { ok: true };
}

/** For tests: somebody records in the ledger that a bill or invoice was paid. */
export const payInLedger = (host: Host, { farm, provider }: At, kind: LedgerKind, id: string, paidOn: string) =>
  host.db
    .prepare('UPDATE ledger_papers SET paidOn = ?, paidAt = ? WHERE farm = ? AND provider = ? AND kind = ? AND id = ?')
    .run(paidOn, new Date().toISOString(), farm, provider, kind, id);

/** What each pull brings of the farm's ledgers. */
export function ledgersOf(host: Host, farm: string): LedgerUpdate {
  const ledgers = LEDGERS.map((provider) => {
    const at = { farm, provider };
    return { provider, link: linkOf(host, at), papers: storedOf(host, at) };
  });
  return {
    connected: ledgers
      .filter(({ link }) => link.works || link.hasRunOut)
      .map(({ provider, link }) => ({ provider, org: link.org?.name ?? '', ok: link.works })),
    sent: ledgers.flatMap(({ provider, papers }) =>
      papers.map(({ kind, id, number, at, error }) => ({
        kind,
        id,
        provider,
        number,
        at,
        status: error === null ? ('sent' as const) : ('failed' as const),
        error,
      })),
    ),
    paid: ledgers.flatMap(({ papers }) =>
      papers.flatMap(({ kind, id, paidOn, paidAt }) => (paidAt ? [{ kind, id, paidOn, at: paidAt }] : [])),
    ),
  };
}
