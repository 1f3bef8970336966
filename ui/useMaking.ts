import { useState } from 'react';
import { breath } from '@/lib/link/slices';
import { tellFailure } from './tellFailure';

/**
 * For buttons that make something to look at, as a printout: `busy` names the one at work, and what fails is told under
 * that title.
 */
export function useMaking<Name extends string>(failed: string) {
  const [busy, setBusy] = useState<Name | null>(null);
  const make = async (name: Name, work: () => Promise<unknown>) => {
    setBusy(name);
    try {
      await breath(); // that it's busy is drawn before a long page holds the screen up
      await work();
    } catch (error) {
      await tellFailure(failed, error);
    } finally {
      setBusy(null);
    }
  };
  return { busy, make };
}
