import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { disconnectLedger, pickTenant, type LedgerLinkStatus } from '@/lib/books/ledger/ledgerLink';
import { isSure, tell } from '@/lib/device/dialogs';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { HubRow } from '@/ui/kit/HubRow';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading } from '@/ui/kit/text';
import { SendSince } from './SendSince';
import type { SendingSince } from './useSendingSince';

type Props = {
  provider: LedgerProvider;
  link: LedgerLinkStatus;
  sending: SendingSince;
  load: () => Promise<unknown>;
};

/** A ledger that the farm is linked to, and all that can be done with it. */
export function LinkedLedger({ provider, link, sending, load }: Props) {
  const name = PROVIDER_LABEL[provider];
  const { org, sandbox, sent = 0, tenants = [], matched = 0, hasDefaults } = link;
  const isReady = !!hasDefaults || matched > 0;
  const state = [org ? `Linked to ${org}` : 'Linked', sandbox && 'practice company', sent > 0 && `${sent} sent`];

  // Where either fails, the link is shown as it then stands.
  const pick = async (id: string) => {
    // A run's papers must not end up in two ledgers.
    if (sending.progress) return tell('Still sending', 'You can change the organisation once that has finished.');
    await pickTenant(provider, id).catch(() => {});
    await load();
  };
  const disconnect = async () => {
    const message = 'Nothing already sent is touched. You can connect again any time.';
    if (!(await isSure(`Disconnect ${name}?`, message, 'Disconnect'))) return;
    await disconnectLedger(provider).catch(() => {});
    await load();
  };

  return (
    <View style={styles.block}>
      <Heading>{name}</Heading>
      <Body>{state.filter(Boolean).join(' · ')}</Body>
      {tenants.length > 1 && (
        <Card>
          <ChipRow
            label="Which organisation?"
            options={tenants.map(({ id, name: label }) => ({ key: id, label }))}
            value={tenants.find((tenant) => tenant.name === org)?.id ?? null}
            onPress={pick}
          />
        </Card>
      )}
      <HubRow
        icon="checklist"
        title="Match your accounts"
        sub={isReady ? `${matched} matched. Change any of them` : 'Which account each kind of cost and income goes to'}
        onPress={() => router.push({ pathname: '/ledger-match', params: { provider } })}
      />
      {isReady && <SendSince provider={provider} {...sending} />}
      <LinkLine title={`Disconnect ${name}`} warns onPress={disconnect} />
    </View>
  );
}

const styles = StyleSheet.create({ block: { gap: 10 } });
