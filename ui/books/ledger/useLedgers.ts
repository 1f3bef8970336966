import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { LEDGERS, ledgerStatus, type LedgerLinkStatus } from '@/lib/books/ledger/ledgerLink';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';

type Ledgers = {
  /** How each link stood when its ledger last answered. */
  links: Partial<Record<LedgerProvider, LedgerLinkStatus>>;
  /** Those that couldn't be asked last. */
  silent: LedgerProvider[];
};

/** The farm's links to its ledgers, asked on each coming to the screen; none before the first answer. */
export function useLedgers() {
  const [ledgers, setLedgers] = useState<Ledgers>();
  const load = useCallback(async () => {
    const now = await ledgerStatus();
    const silent = LEDGERS.filter((provider) => !now[provider]);
    const told = Object.fromEntries(Object.entries(now).filter(([, link]) => link));
    setLedgers((was) => ({ links: { ...was?.links, ...told }, silent }));
  }, []);
  useFocusEffect(useCallback(() => void load(), [load]));
  return { ledgers, load };
}
