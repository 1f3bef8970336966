import { createHash } from 'node:crypto';
import { addDays, todayIso } from '@/lib/base/days';
import { Refused } from '@/lib/link/failures';
import type { Row, Synced } from '@/lib/store/schema';
import type { Host } from './host';

/**
 * How the host plays what only the outside world knows, as the cattle register, a ledger or who reads a photo:
 * - What the farm's own records say, it answers from them (`recordsOf`).
 * - All else it makes up: the same each time (`pick`), and so that nobody takes it for real.
 * - It refuses what the real one would refuse, with a `Refused`.
 * - A test that needs another answer lays it ready in `host.answers`, and one that needs the next morning moves on
 *   `host.clock`.
 * paths/transcribe.ts is an example of all of it.
 */

/** The rows of one table that the farm's phones have sent; none for a phone without a farm. */
export const recordsOf = <T extends Synced>(host: Host, farm: string, table: T) =>
  (
    host.db.prepare('SELECT row FROM records WHERE farm = ? AND tbl = ? ORDER BY id').all(farm, table) as {
      row: string;
    }[]
  ).map(({ row }) => JSON.parse(row) as Row<T>);

/** The host's own day. */
export const todayOf = ({ clock }: Host) => addDays(todayIso(), clock.daysAhead);

/** The moment by the host's own clock. */
export const timeOf = ({ clock }: Host) => Date.now() + clock.daysAhead * 86_400_000;

const numberFor = (asked: string) => createHash('sha256').update(asked).digest().readUInt32BE();

/** One of the choices, always the same one for the same thing asked. */
export const pick = <T>(asked: string, choices: readonly T[]): T | undefined =>
  choices[numberFor(asked) % choices.length];

/** A number from 0 up to 1, likewise. */
export const hash = (...asked: (string | number)[]) => numberFor(asked.join(' ')) / 2 ** 32;

/** For what the host can't play yet. */
export function notPlayed(what: string): never {
  throw new Refused(501, { error: `${what} isn't available on this service host` });
}
