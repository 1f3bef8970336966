import { select, type Db } from '@/lib/store/db';
import type { AnimalEvent } from './events';
import { headsIn, listFlock } from './flock';

/** What an event tells of counted sheep: "10 Texel lambs moved off to Hawes", "12 lambs born". */
function readChange({ details }: AnimalEvent) {
  const [, count, sheep, how] = /^(\d+) (.+?) (born|moved off to|moved on from)\b/.exec(details) ?? [];
  if (!count || !sheep) return null;
  return { sheep: how === 'born' ? 'lambs' : sheep, by: how === 'moved off to' ? -count : +count };
}

/**
 * Gives a function that says, of a counted group's key, how few there were since a moment, and on which day: nobody can tell
 * who of them was sold, but who came later wasn't there. Of others it says nothing.
 */
export async function flockLows(open?: Db) {
  const flock = await listFlock(open);
  if (!flock.length) return () => undefined;
  const names = [...new Set(flock.map(({ name }) => name.toLowerCase()))].sort((a, b) => b.length - a.length);
  const events = await select<AnimalEvent>(
    open,
    `SELECT * FROM events WHERE animalId IS NULL AND +type IN ('movement_off', 'movement_on', 'birth')
     ORDER BY createdAt DESC, rowid DESC`,
  );
  const changes = events.flatMap((event) => {
    const change = readChange(event);
    const group = change && names.find((name) => ` ${change.sheep}`.endsWith(` ${name}`)); // after the breed
    return group ? { ...event, group, by: change.by } : [];
  });
  return (key: string, since: string) => {
    const name = flock.find(({ id }) => key === `flock:${id}`)?.name.toLowerCase();
    if (!name) return undefined;
    let heads = headsIn(flock, name);
    const low = { heads, on: null as string | null };
    for (const { group, by, happenedAt, createdAt } of changes) {
      if (createdAt <= since) break;
      if (group !== name) continue;
      if (heads <= low.heads) Object.assign(low, { heads, on: happenedAt });
      heads -= by;
    }
    return low;
  };
}
