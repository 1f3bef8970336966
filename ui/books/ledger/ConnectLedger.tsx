import { connectLedger } from '@/lib/books/ledger/ledgerLink';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { useSignIn } from '@/ui/books/useSignIn';
import { HubRow } from '@/ui/kit/HubRow';
import { LinkLine } from '@/ui/kit/LinkLine';

type Props = {
  provider: LedgerProvider;
  load: () => Promise<unknown>;
  hasRunOut?: boolean;
  /** Another ledger is linked already. */
  asWell?: boolean;
};

/** Opens the ledger's own page to sign in on. */
export function ConnectLedger({ provider, load, hasRunOut, asWell }: Props) {
  const name = PROVIDER_LABEL[provider];
  const { opening, signIn } = useSignIn({
    name,
    connect: () => connectLedger(provider),
    load,
    late: 'That took too long. Try again.',
  });
  if (asWell)
    return (
      <LinkLine
        title={opening ? `Opening ${name}…` : `Connect ${name} as well ›`}
        disabled={opening}
        onPress={signIn}
      />
    );
  return (
    <HubRow
      icon="ledger"
      title={opening ? `Opening ${name}…` : `Connect ${name}`}
      sub={hasRunOut ? 'The link ran out. Sign in again.' : 'Sign in with your own login'}
      onPress={signIn}
    />
  );
}
