import { useFocusEffect } from 'expo-router';
import { useCallback, useMemo, useRef, useState } from 'react';
import { arrival, type Arrival } from '@/lib/store/arrival';
import { follow } from '@/lib/store/follow';

export type Records<Data> = {
  data?: Data;
  /** `data` has been read at least once; a record that isn't there was read too. */
  loaded: boolean;
  /** The last reading failed. What was read before it stays in `data`. */
  failed: boolean;
  /** The farm's first records are still to come: that there are none in `data` says nothing yet. */
  coming?: Arrival | null;
  /** Reads once more, for "Try again", and says whether that went well. After a save nobody need call it. */
  reload: () => Promise<boolean>;
};

/**
 * Reads what a screen shows, and reads it anew whenever records changed or a new day began, while the screen is open or
 * since it was left. What was shown stays meanwhile. Hand it a named function, not a fresh closure, which would be read
 * again at every drawing.
 */
export function useRecords<Data>(read: () => Promise<Data>): Records<Data>;
export function useRecords<Data, Key extends string | number>(
  read: (key: Key) => Promise<Data>,
  key: Key,
): Records<Data>;
export function useRecords<Data>(read: (key?: never) => Promise<Data>, key?: never): Records<Data> {
  const records = useReading(read, key);
  useFollowed(records.reload);
  return records;
}

/** Has `read` called whenever there may be something new for the open screen; it says whether it went well. */
export const useFollowed = (read: () => Promise<boolean>) => useFocusEffect(useMemo(() => follow(read), [read]));

/**
 * Reads on each return to the screen and not in between: for what isn't in the records, as what the phone allows, and
 * for what mustn't change under the farmer's hand.
 */
export function useOnReturn<Data>(read: () => Promise<Data>): Records<Data>;
export function useOnReturn<Data, Key extends string | number>(
  read: (key: Key) => Promise<Data>,
  key: Key,
): Records<Data>;
export function useOnReturn<Data>(read: (key?: never) => Promise<Data>, key?: never): Records<Data> {
  const records = useReading(read, key);
  const { reload } = records;
  useFocusEffect(useCallback(() => void reload(), [reload]));
  return records;
}

function useReading<Data>(read: (key?: never) => Promise<Data>, key: undefined) {
  const [shown, show] = useState<Shown<Data>>({ key, ...NOTHING });
  const runs = useRef(0);
  const reload = useCallback(async () => {
    const run = ++runs.current; // of readings that overlap, only the last one counts
    // A first reading that failed is being tried again: the screen waits, so that "Try again" is seen to do something.
    show((was) => (was.key === key && (was.loaded || !was.failed) ? was : { key, ...NOTHING }));
    try {
      const [coming, data] = await Promise.all([arrival(), read(key)]); // in this order: the last may arrive between
      if (run === runs.current) show({ key, data, loaded: true, failed: false, coming });
      return true;
    } catch {
      if (run === runs.current) show((was) => ({ ...was, failed: true }));
      return false;
    }
  }, [read, key]);
  const { key: _, ...records } = shown.key === key ? shown : { key, ...NOTHING };
  return { ...records, reload };
}

type Shown<Data> = Omit<Records<Data>, 'reload'> & { key?: never };
const NOTHING = { data: undefined, loaded: false, failed: false };
