import { useFocusEffect } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { followSends, notThere, paperKey, sendPaper, sends, underway } from '@/lib/books/ledger/papersSent';
import { choose, tell } from '@/lib/device/dialogs';
import { PROVIDER_LABEL, type LedgerKind } from '@/lib/store/money/ledgerSent';
import { LinkLine } from '@/ui/kit/LinkLine';
import { useWatchedPart } from '@/ui/kit/useWatched';

type Props = { kind: LedgerKind; id: string };

/**
 * Sends one bill, receipt or invoice to the farm's ledger, and says whether it is there. Without a ledger nothing is drawn.
 * All links of a list share one reading of the records.
 */
export function SendToLedger({ kind, id }: Props) {
  const key = paperKey(kind, id);
  useFocusEffect(followSends);
  const provider = useWatchedPart(sends, (now) => now.provider);
  const state = useWatchedPart(sends, ({ states }) => states.get(key));
  const sending = useWatchedPart(underway, (keys) => keys.has(key));
  if (!provider) return null;
  const name = PROVIDER_LABEL[provider];

  const send = async () => {
    if (state === 'sent') {
      const message = `This is in ${name}. Changed it since? Send it again and the one in ${name} is updated.`;
      const answer = await choose(`In ${name}`, message, [{ label: 'Leave it', style: 'cancel' }, 'Send again']);
      if (answer !== 'Send again') return;
    }
    const result = await sendPaper(provider, kind, id);
    if (!result.ok) await tell(...notThere(provider, result));
  };

  const title = state === 'sent' ? `In ${name} ✓` : `Send to ${name}${state === 'failed' ? ' again' : ''}`;
  return (
    <View style={styles.link}>
      <LinkLine title={sending ? 'Sending…' : title} quiet={state === 'sent'} disabled={sending} onPress={send} />
    </View>
  );
}

const styles = StyleSheet.create({ link: { maxWidth: '100%' } }); // or large text runs out of its row
