import { StyleSheet } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import { ago } from '@/lib/money/mail/forwarding';
import type { MailboxLink } from '@/lib/money/mail/mailbox';
import { providerName } from '@/lib/money/mail/mailProviders';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { link: MailboxLink; onConnect: () => unknown; onDisconnect: () => unknown };

/** One of the farm's mailboxes, and how far the look through it has come. */
export function MailboxCard({ link, onConnect, onDisconnect }: Props) {
  const { provider, account, status } = link;
  const works = status === 'ok';
  return (
    <Card style={[styles.card, { borderColor: works ? colors.pasture : colors.twine }]}>
      <Heading>{`${works ? '✓ ' : ''}${providerName(provider, account)} — ${account}`}</Heading>
      <Body>{howItStands(link)}</Body>
      {!works && <BigButton title="Connect again" onPress={onConnect} />}
      <LinkLine title="Disconnect" onPress={onDisconnect} />
    </Card>
  );
}

function howItStands({ provider, status, caughtUp, lastScanAt, filed = 0 }: MailboxLink) {
  if (status !== 'ok')
    return provider === 'imap'
      ? "Your email turned the saved password down — maybe it's been changed. Connect again with the new one; until then, bills in this email aren't being picked up."
      : "Needs connecting again — until then, bills in this email aren't being picked up.";
  const bills = `${fmtCount(filed, 'bill')} found so far`;
  if (caughtUp)
    return `Checked ${lastScanAt ? ago(lastScanAt, Date.now()) : 'not yet'} · ${bills}. Looks again each time you open Tavrel.`;
  return `Looking through the last two weeks${filed ? ` — ${bills}` : '…'}. It carries on each time you open Tavrel with signal.`;
}

const styles = StyleSheet.create({ card: { gap: 8 } });
