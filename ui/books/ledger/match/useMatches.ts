import { useState } from 'react';
import { saveMatches, suggestMatches, type LedgerAccountsReply } from '@/lib/books/ledger/ledgerLink';
import { withSuggestions, type Matches } from '@/lib/books/ledger/matching';
import { tell } from '@/lib/device/dialogs';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { useInFront } from '@/ui/kit/useInFront';

/** The matches as the farmer changes them, from what the service host `told`; asking Tovo for the rest, and saving. */
export function useMatches(provider: LedgerProvider, told: LedgerAccountsReply) {
  const [start] = useState<Matches>({ ...told, unsure: [] });
  const [matches, change] = useState(start);
  const [asking, setAsking] = useState(false);
  const [saving, setSaving] = useState(false);
  const leave = useAskToLeave(matches !== start, saving, 'What you picked here would be lost.');
  const inFront = useInFront();

  const ask = async () => {
    setAsking(true);
    try {
      const { suggestions } = await suggestMatches(provider);
      change((now) => withSuggestions(now, told, suggestions));
    } catch (error) {
      await tell("Tovo couldn't match them", messageOf(error) || 'Try again, or pick them yourself.');
    } finally {
      setAsking(false);
    }
  };

  const save = async () => {
    setSaving(true);
    const { map, defaults, asDrafts } = matches;
    try {
      await saveMatches(provider, map, defaults, provider === 'xero' ? asDrafts : undefined);
    } catch (error) {
      setSaving(false);
      return tell('Not saved', messageOf(error) || 'Try again in a minute.');
    }
    await inFront();
    leave();
  };

  return { matches, change, asking, ask, saving, save };
}

const messageOf = (error: unknown) => error instanceof Error && error.message;
