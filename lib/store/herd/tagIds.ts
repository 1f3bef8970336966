import type { Db } from '@/lib/store/db';
import { id } from '@/lib/store/ids';

/** Two phones that write down one animal give it the same id: each makes it from the tag, unless that one is taken. */
export async function idsFromTags(tags: readonly string[], db: Db) {
  const ids = JSON.stringify(tags.map((tag) => `tag-${tag}`));
  const taken = await db.all<{ id: string }>(
    'SELECT id FROM animals WHERE id IN (SELECT value FROM json_each(?))',
    ids,
  );
  const old = new Set(taken.map((animal) => animal.id));
  return (tag: string) => (old.has(`tag-${tag}`) ? id() : `tag-${tag}`);
}
