import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { revision } from '@/lib/store/db';

export type Records<Data> = {
  data?: Data;
  /** `data` has been read at least once; a record that isn't there was read too. */
  loaded: boolean;
  /** The last reading failed. What was read before it stays in `data`. */
  failed: boolean;
  reload: () => Promise<void>;
};

/**
 * Reads what a screen shows, on every return to the screen. Hand it a named function, not a fresh closure, which
 * would be read again at every drawing. After its own write the screen calls `reload`.
 */
export function useRecords<Data>(read: () => Promise<Data>): Records<Data>;
export function useRecords<Data, Key extends string | number>(
  read: (key: Key) => Promise<Data>,
  key: Key,
): Records<Data>;
export function useRecords<Data>(read: (key?: never) => Promise<Data>, key?: never): Records<Data> {
  const [shown, show] = useState<Shown<Data>>({ key, ...NOTHING });
  const runs = useRef(0);
  const seen = useRef<{ revision?: number; took: number }>({ took: 0 });
  const reload = useCallback(async () => {
    const started = Date.now();
    const at = revision.get();
    const run = ++runs.current; // of readings that overlap, only the last one counts
    // A first reading that failed is being tried again: the screen waits, so that "Try again" is seen to do something.
    show((was) => (was.key === key && (was.loaded || !was.failed) ? was : { key, ...NOTHING }));
    const fresh = await read(key).then(
      (data) => ({ key, data, loaded: true, failed: false }),
      () => null,
    );
    if (run !== runs.current) return;
    seen.current = { revision: fresh ? at : undefined, took: Date.now() - started };
    show((was) => fresh ?? { ...was, failed: true });
  }, [read, key]);
  const of = useRef<unknown>(undefined);
  useFocusEffect(
    useCallback(() => {
      if (of.current !== reload) seen.current = { took: 0 };
      of.current = reload;
      const follow = () => void (seen.current.revision === revision.get() || reload());
      follow();
      let soon: ReturnType<typeof setTimeout> | undefined;
      const wait = () =>
        (soon ??= setTimeout(() => ((soon = undefined), follow()), Math.max(200, 5 * seen.current.took)));
      const leave = revision.listen(wait);
      return () => (leave(), clearTimeout(soon));
    }, [reload]),
  );
  const { data, loaded, failed } = shown.key === key ? shown : NOTHING;
  return { data, loaded, failed, reload };
}

type Shown<Data> = Omit<Records<Data>, 'reload'> & { key?: never };
const NOTHING = { data: undefined, loaded: false, failed: false };
