import { StyleSheet } from 'react-native';
import type { LedgerSendSummary } from '@/lib/books/ledger/ledgerLink';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { DateField } from '@/ui/kit/DateField';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import type { SendingSince } from './useSendingSince';

type Props = SendingSince & { provider: LedgerProvider };

/** Sends a ledger all that it hasn't got from a day on, and says what it held back. */
export function SendSince({ provider, from, setFrom, progress, result, send }: Props) {
  const title = !progress
    ? `Send to ${PROVIDER_LABEL[provider]}`
    : progress.total
      ? `Sending… ${progress.done} of ${progress.total}`
      : 'Sending…';
  return (
    <Card style={styles.card}>
      <Heading>Send everything since</Heading>
      <Body>Receipts, bills and invoices from that day on. Anything already sent is left alone.</Body>
      <DateField label="From" value={from} onChange={setFrom} />
      <BigButton title={title} off={!from || !!progress} onPress={() => send(provider)} />
      {result && <Outcome {...result} />}
    </Card>
  );
}

/** The reasons shown: whoever puts these right and sends again sees the next ones. */
const MOST = 20;

const Outcome = ({ sent, failed, remaining, isOpen }: LedgerSendSummary) => (
  <Live role="status" style={styles.outcome}>
    <Body>{`${sent} sent${failed.length ? `, ${failed.length} held back:` : '.'}`}</Body>
    {failed.slice(0, MOST).map(({ kind, id, say }) => (
      <Body key={kind + id}>{`${kind === 'invoice' ? 'An' : 'A'} ${kind}: ${say || 'no reason was given'}`}</Body>
    ))}
    {isOpen && <Body>The last few may have gone too.</Body>}
    {!!remaining && <Body>{`${remaining} still to go. Send again to carry on.`}</Body>}
  </Live>
);

const styles = StyleSheet.create({ card: { gap: 10 }, outcome: { gap: 6 } });
