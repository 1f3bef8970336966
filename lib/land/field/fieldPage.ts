import { landFacts } from '@/lib/land/lookUps/facts';
import { badgeContext, badgeFor } from '@/lib/store/land/fieldBadges';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { getField } from '@/lib/store/land/fields';

/** What the records say of a field; null where there is no such field. */
export async function readField(id: string) {
  const field = await getField(id);
  if (!field) return null;
  const [context, events] = await Promise.all([badgeContext(), listFieldEvents(id)]);
  return { field, state: badgeFor(field, context).line, events };
}

/** What government maps say of a field. */
export async function factsOf(id: string) {
  const field = await getField(id);
  return field && (await landFacts([field]))?.fields[id];
}
