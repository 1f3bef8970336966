import { useState } from 'react';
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
      await work();
    } catch (error) {
      await tellFailure(failed, error);
    } finally {
      setBusy(null);
    }
  };
  return { busy, make };
}
