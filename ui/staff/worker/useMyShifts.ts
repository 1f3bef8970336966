import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { onForeground } from '@/lib/device/appState';
import { onSignal } from '@/lib/device/network';
import { findShifts, LET_GO, type Booking } from '@/lib/staff/putDown';
import { isNoWorker, type StaffShift } from '@/lib/staff/worker';

const NO_SIGNAL = 'No signal — your hours are safe, this list will fill in when you have bars.';

/**
 * The hours that are with the farm, asked anew whenever the worker comes to the screen or signal returns. `onArrived` hears of
 * hours that got no answer and turn out to be there.
 */
export function useMyShifts(onArrived: (booking: Booking) => void) {
  const [shown, show] = useState<{ shifts?: StaffShift[]; notice: string }>({ notice: '' });
  const runs = useRef(0);

  const look = useCallback(async () => {
    const run = ++runs.current; // of answers that overtake each other, only the last one asked for counts
    try {
      const found = await findShifts();
      if (found.arrived) onArrived(found.arrived);
      if (run === runs.current) show({ shifts: found.shifts, notice: '' });
      return found;
    } catch (error) {
      if (run === runs.current) show((was) => ({ ...was, notice: isNoWorker(error) ? LET_GO : NO_SIGNAL }));
      throw error;
    }
  }, [onArrived]);
  /** The same for who needn't know why it failed: the notice says so. */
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
