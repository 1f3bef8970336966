/*
 * Lists VAT periods as rows in two groups, those to send and those sent. Tapping a row opens
 * /vat-return and hands it the period's key and dates as route params.
 */
import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { dayWords, periodWords } from '@/lib/books/dateWords';
import type { VatObligation } from '@/lib/books/vat/returns';
import { dueWords } from '@/lib/books/vat/vatWords';
import { HubRow } from '@/ui/kit/HubRow';
import { Body, Heading } from '@/ui/kit/text';
import { useToday } from '@/ui/useToday';

/** The periods to send and those sent, each in the order that HMRC has them in. */
export function VatPeriods({ periods }: { periods: readonly VatObligation[] }) {
  // A period whose status is neither O nor F lands in neither group and isn't listed.
  const toSend = periods.filter(({ status }) => status === 'O');
  const sent = periods.filter(({ status }) => status === 'F');
  const today = useToday();
  // Sent periods add `sent: '1'`; for the others the default `{}` leaves that param out
  // altogether, so its presence tells the two apart.
  const open = ({ periodKey, start, end, due }: VatObligation, isSent = {}) =>
    router.push({ pathname: '/vat-return', params: { periodKey, start, end, due, ...isSent } });

  // Tests the groups and not `periods`, so a list with only other statuses gets this line too.
  if (!toSend.length && !sent.length) return <Body>HMRC has no VAT periods for you yet.</Body>;
  return (
    <>
      {toSend.length > 0 && <Heading>To send</Heading>}
      {toSend.map((period) => (
        <HubRow
          key={period.periodKey}
          icon="ledger"
          title={periodWords(period.start, period.end)}
          sub={dueWords(period, today)}
          onPress={() => open(period)}
        />
      ))}
      {sent.length > 0 && <Heading style={toSend.length > 0 && styles.second}>Sent</Heading>}
      {sent.map((period) => (
        <HubRow
          key={period.periodKey}
          icon="tick"
          title={periodWords(period.start, period.end)}
          sub={period.received ? `HMRC had it ${dayWords(period.received)}` : 'Sent'}
          onPress={() => open(period, { sent: '1' })}
        />
      ))}
    </>
  );
}

const styles = StyleSheet.create({ second: { marginTop: 12 } });
