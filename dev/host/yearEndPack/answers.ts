import type { AccountsYear, YearEndAnswers, YearEndNotes } from '@/lib/books/yearEnd/yearEndPack';
import { first, type Host } from '../host';

const NONE: YearEndAnswers = {
  bank: [],
  loans: [],
  assetsBefore: [],
  stockOnHand: null,
  openingStock: null,
  livestockMarket: {},
  herdBasis: false,
  privateUse: { vehicle: 0, office: 0, power: 0 },
  partners: [],
};

type Kept = { answers: YearEndAnswers; notes?: YearEndNotes };
type Row = { answers: string | null; notes: string | null };

const read = (row?: Row): Kept => ({
  answers: { ...NONE, ...(JSON.parse(row?.answers ?? '{}') as Partial<YearEndAnswers>) },
  notes: row?.notes ? (JSON.parse(row.notes) as YearEndNotes) : undefined,
});

/** What a farm's phones saved last for a year, and the assistant's notes on it. */
export const keptOf = (host: Host, farm: string, { from, to }: AccountsYear) =>
  read(
    first<Row>(
      host.db,
      'SELECT answers, notes FROM year_ends WHERE farm = ? AND fromDay = ? AND toDay = ?',
      farm,
      from,
      to,
    ),
  );

/** The same for a year that ended on that day; nothing where it has no pack. */
export function keptTo(host: Host, farm: string, lastDay: string) {
  const sql = 'SELECT answers, notes FROM year_ends WHERE farm = ? AND toDay = ? AND answers IS NOT NULL';
  const row = first<Row>(host.db, sql, farm, lastDay);
  return row && read(row);
}

export const keep = (host: Host, farm: string, { from, to }: AccountsYear, what: 'answers' | 'notes', said: object) =>
  host.db
    .prepare(
      `INSERT INTO year_ends (farm, fromDay, toDay, ${what}) VALUES (?, ?, ?, ?)
       ON CONFLICT (farm, fromDay, toDay) DO UPDATE SET ${what} = excluded.${what}`,
    )
    .run(farm, from, to, JSON.stringify(said));
