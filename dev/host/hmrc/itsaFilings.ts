import type { ItsaCalculation, ItsaLosses, OtherIncome } from '@/lib/books/incomeTax/itsa';
import { first, type Host } from '../host';
import { todayOf } from '../play';
import type { Figures } from './tradeFigures';

/** What HMRC is told about Income Tax. All is about a tax year, but the National Insurance number. */
type Told = {
  nino: string;
  /** A quarter's update, by its last day. */
  [quarter: `update ${string}`]: Figures;
  accounting: object;
  periods: object;
  /** The year's profit after its adjustments, below 0 for a loss. */
  adjustments: { profit: number; fingerprint: string };
  /** With the loss that HMRC knew of then. */
  losses: ItsaLosses & { thisYear: number };
  otherIncome: OtherIncome;
  refunded: { amount: number };
  return: ItsaCalculation;
};

type Row = { id: number; taxYear: string; what: string; at: string; body: string };

/** All that HMRC was ever told by a farm, the latest last. */
export const itsaFilingsOf = (host: Host, farm: string) =>
  host.db.prepare('SELECT * FROM itsa_filings WHERE farm = ? ORDER BY id').all(farm) as Row[];

const latest = (host: Host, farm: string, taxYear: string, what: string) =>
  first<Row>(
    host.db,
    'SELECT * FROM itsa_filings WHERE farm = ? AND taxYear = ? AND what = ? ORDER BY id DESC LIMIT 1',
    ...[farm, taxYear, what],
  );

/** What stands: the latest replaced all that was told before. */
export function filed<What extends keyof Told>(host: Host, farm: string, taxYear: string, what: What) {
  const row = latest(host, farm, taxYear, what);
  return row && { at: row.at, body: JSON.parse(row.body) as Told[What] };
}

/** Takes what is told. The same once more, as when one request arrives twice, only shows that it is up to date. */
export function file<What extends keyof Told>(host: Host, farm: string, taxYear: string, what: What, body: Told[What]) {
  const at = todayOf(host) + new Date().toISOString().slice(10);
  const text = JSON.stringify(body);
  const last = latest(host, farm, taxYear, what);
  if (last?.body === text) return host.db.prepare('UPDATE itsa_filings SET at = ? WHERE id = ?').run(at, last.id);
  return host.db
    .prepare('INSERT INTO itsa_filings (farm, taxYear, what, at, body) VALUES (?, ?, ?, ?, ?)')
    .run(farm, taxYear, what, at, text);
}
