import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { onForeground } from '@/lib/device/appState';
import { onSignal } from '@/lib/device/network';
import { findShifts, type Booking } from '@/lib/staff/putDown';
import type { StaffShift } from '@/lib/staff/worker';

/**
 * The hours that are with the farm, asked anew whenever the worker comes to the screen or signal returns. `onArrived` hears of
 * hours that got no answer and turn out to be there.
 */
export function useMyShifts(onArrived: (booking: Booking) => void) {
  const [shown, show] = useState<{ shifts?: StaffShift[]; error?: unknown }>({});
  const runs = useRef(0);

  const look = useCallback(async () => {
    const run = ++runs.current; // of answers that overtake each other, only the last one asked for counts
    try {
      const found = await findShifts();
      if (found.arrived) onArrived(found.arrived);
      if (run === runs.current) show({ shifts: found.shifts });
      return found;
    } catch (error) {
      if (run === runs.current) show(({ shifts }) => ({ shifts, error }));
      throw error;
    }
  }, [onArrived]);
  /** The same for who needn't know why it failed: the screen says so. */
  const load = useCallback(
    () =>
      look().then(
        ({ shifts }) => shifts,
        () => null,
      ),
    [look],
  );

  useFocusEffect(
    useCallback(() => {
      void load();
      const stops = [onSignal(() => void load()), onForeground(() => void load())];
      return () => stops.forEach((stop) => stop());
    }, [load]),
  );
  return { ...shown, look, load };
}
