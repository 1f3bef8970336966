import { isNumber } from '@/lib/base/json';
import { getFarmCode } from '@/lib/link/call';
import { writeFor } from '@/lib/link/writeFor';
import { setMeta } from '@/lib/store/meta';
import type { LookedUp } from '@/lib/store/settings';

/** What the land asks of the service host is kept on this phone: it shows without signal too, and isn't asked for anew. */

/** Asks, and keeps the answer unless the phone has left the farm meanwhile. Null is no answer, and what was kept stays. */
export async function lookUp<Answer extends Record<string, unknown>>(
  key: LookedUp,
  ask: () => Promise<Answer | null>,
): Promise<Answer | null> {
  const farm = await getFarmCode();
  const answer = await ask();
  if (answer) await writeFor(farm ?? '', (db) => setMeta(key, answer, db));
  return answer;
}

/** Whether it is less than so many hours old. A time to come is from a clock that was wrong, and no younger for it. */
export const isFresh = (time: string, hours: number) => Math.abs(Date.now() - Date.parse(time)) < hours * 3_600_000;

export const isTime = (value: unknown): value is string => typeof value === 'string' && !isNaN(Date.parse(value));

/** The members that are numbers, out of those that should be. */
export const numbersOf = <Key extends string>(value: object, keys: readonly Key[]): Partial<Record<Key, number>> =>
  Object.fromEntries(
    keys.map((key) => [key, (value as Record<string, unknown>)[key]]).filter(([, member]) => isNumber(member)),
  ) as Partial<Record<Key, number>>;
