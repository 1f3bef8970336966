import { useEffect, useRef, useState } from 'react';
import { itemKey, refile, whyUnfinished, type Suggestion, type Suggestions } from '@/lib/books/sort/refile';
import type { ItemToRefile } from '@/lib/books/sort/sorting';
import { tell } from '@/lib/device/dialogs';

/** Where the assistant, or the farmer after him, would put the items under Other. Nothing is saved here. */
export function useRefiling(items: readonly ItemToRefile[]) {
  const [suggestions, suggest] = useState<Suggestions>({});
  const [progress, setProgress] = useState<{ done: number; of: number } | null>(null);
  const visit = useRef<AbortController>(null);
  useEffect(() => () => visit.current?.abort(), []);

  const askTovo = async () => {
    const { signal } = (visit.current = new AbortController());
    const pending = items.filter((item) => !suggestions[itemKey(item)]);
    setProgress({ done: 0, of: pending.length });
    let failure: unknown;
    try {
      await refile(
        pending,
        (read, done) => {
          suggest((was) => ({ ...was, ...read }));
          setProgress({ done, of: pending.length });
        },
        signal,
      );
    } catch (error) {
      failure = error;
    }
    setProgress(null);
    if (failure && !signal.aborted) await tell("Tovo couldn't finish", whyUnfinished(failure));
  };

  return {
    suggestions,
    progress,
    askTovo,
    correct: (key: string, suggestion: Suggestion) => suggest((was) => ({ ...was, [key]: suggestion })),
    /** Drops what had been suggested by then; the reading may have gone on since. */
    forget: (then: Suggestions) =>
      suggest((was) => Object.fromEntries(Object.entries(was).filter(([key]) => !(key in then)))),
  };
}
