import { useLocalSearchParams } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { ledgerAccounts, type LedgerAccountsReply } from '@/lib/books/ledger/ledgerLink';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';
import { MatchAccounts } from '@/ui/books/ledger/match/MatchAccounts';
import { Unheard } from '@/ui/books/Unheard';
import { Screen } from '@/ui/kit/Screen';

/** Settles which of the ledger's accounts each kind of cost and income goes to. */
export default function LedgerMatch() {
  const provider = useLocalSearchParams().provider === 'quickbooks' ? 'quickbooks' : 'xero';
  return <Matching key={provider} provider={provider} />;
}

function Matching({ provider }: { provider: LedgerProvider }) {
  const [told, setTold] = useState<LedgerAccountsReply>();
  const [say, setSay] = useState('');

  const load = useCallback(
    () => ledgerAccounts(provider).then(setTold, (error: Error) => setSay(error.message || 'Try again in a minute.')),
    [provider],
  );
  // Once, not on each return: what the farmer has picked since must stay.
  useEffect(() => void load(), [load]);
  const loadAgain = () => {
    setSay('');
    return load();
  };

  return (
    <Screen style={styles.page}>
      {told ? <MatchAccounts provider={provider} told={told} /> : <Unheard say={say} load={loadAgain} />}
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 16 } });
