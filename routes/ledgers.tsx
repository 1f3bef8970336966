import { StyleSheet } from 'react-native';
import { LEDGERS } from '@/lib/books/ledger/ledgerLink';
import { PROVIDER_LABEL } from '@/lib/store/money/ledgerSent';
import { ConnectLedger } from '@/ui/books/ledger/ConnectLedger';
import { LinkedLedger } from '@/ui/books/ledger/LinkedLedger';
import { useLedgers } from '@/ui/books/ledger/useLedgers';
import { useSendingSince } from '@/ui/books/ledger/useSendingSince';
import { Unheard } from '@/ui/books/Unheard';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';

/** The farm's links to its accounting ledgers, and the way for its papers to go there. */
export default function Ledgers() {
  const { ledgers, load } = useLedgers();
  const sending = useSendingSince(load);
  if (!ledgers)
    return (
      <Screen>
        <Unheard say="" load={load} />
      </Screen>
    );
  const { links, silent } = ledgers;
  const linked = LEDGERS.filter((provider) => links[provider]?.connected);
  const others = LEDGERS.filter((provider) => links[provider] && !linked.includes(provider));
  const names = silent.map((provider) => PROVIDER_LABEL[provider]).join(' and ');

  return (
    <Screen style={styles.page}>
      {!!names && (
        <Unheard
          warns
          say={`We couldn't ask how things stand with ${names}. Try again when you have signal.`}
          load={load}
        />
      )}
      {!linked.length && others.length > 0 && (
        <Body>
          Still keep Xero or QuickBooks, or does your accountant? Link it and your receipts, bills and invoices go
          across from here, with the photos. Nothing goes until you say.
        </Body>
      )}
      {linked.map((provider) => (
        <LinkedLedger key={provider} provider={provider} link={links[provider]!} sending={sending} load={load} />
      ))}
      {others.map((provider) => (
        <ConnectLedger
          key={provider}
          provider={provider}
          hasRunOut={links[provider]!.needsReconnect}
          asWell={linked.length > 0}
          load={load}
        />
      ))}
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 12 } });
