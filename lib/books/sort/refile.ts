import { asTyped, isObject } from '@/lib/base/json';
import { ask } from '@/lib/link/ask';
import { categoryRead } from '@/lib/money/papers/papers';
import type { SortItem } from '@/lib/store/money/bookChecks';

/** An item under Other as the service host is asked about it; it finds the photo by its path. */
type Asked = Pick<SortItem, 'kind' | 'id' | 'supplier' | 'total'> & {
  photoPath: string | null;
  subject: string | null;
};

/** Where the service host would put one; `error` where it couldn't read it. */
export type RefileSuggestion = Pick<SortItem, 'kind' | 'id'> & {
  category?: string;
  /** One sentence for the farmer. */
  why?: string;
  sure?: boolean;
  error?: string;
};

export type Refile = {
  ask: { mode: 'refile'; items: Asked[] };
  reply: { suggestions?: RefileSuggestion[] };
};

export type Suggestion = { category: string; why: string; sure: boolean };
/** By `itemKey`. */
export type Suggestions = Readonly<Record<string, Suggestion>>;

export const itemKey = ({ kind, id }: Pick<SortItem, 'kind' | 'id'>) => `${kind}:${id}`;

/** How many are sent at once, and how long the service host may take to read so many photos. */
const BATCH = 12;
const SECONDS = 300;

/** Has the items read anew, and tells after each batch what came of it and how many have been sent. */
export async function refile(
  items: readonly Asked[],
  onRead: (suggestions: Suggestions, done: number) => void,
  signal: AbortSignal,
) {
  for (let from = 0; from < items.length; from += BATCH) {
    const batch = items.slice(from, from + BATCH);
    const asked = batch.map(({ kind, id, supplier, total, photoPath, subject }) => ({
      ...{ kind, id, supplier, total, photoPath, subject },
    }));
    const reply = await ask<Refile>(
      '/api/receipt-scan',
      { mode: 'refile', items: asked },
      { seconds: SECONDS, signal },
    );
    if (signal.aborted) return;
    onRead(suggestionsIn(reply.suggestions, batch), from + batch.length);
  }
}

/** The suggestions that can be used. A category that the books don't have is "Other", as they would count it. */
function suggestionsIn(suggestions: unknown, batch: readonly Asked[]): Suggestions {
  const asked = new Set(batch.map(itemKey));
  const found = (Array.isArray(suggestions) ? suggestions : []).filter(isObject) as RefileSuggestion[];
  return Object.fromEntries(
    found
      .filter((one) => !one.error && asked.has(itemKey(one)))
      .map((one) => [
        itemKey(one),
        { category: categoryRead(one.category) || 'other', why: asTyped(one.why), sure: !!one.sure },
      ]),
  );
}

/** What the farmer is told when the reading broke off. */
export function whyUnfinished(error: unknown) {
  const message = error instanceof Error ? error.message : '';
  return !message || /http|failed|network/i.test(message) ? 'Needs signal. What he got through is kept.' : message;
}
