/*
 * Shows the outcome once a VAT return has gone: HMRC's reference if there is one, the time of
 * receipt, and a sentence on the money chosen by Payment. Done uses dismissTo, which closes the
 * screens above /vat, so going back from there doesn't lead to this receipt.
 */
import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import { momentWords, type VatGone } from '@/lib/books/vat/gone';
import { isWithHmrc } from '@/lib/books/vat/vatWords';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Label, Mono, Slab } from '@/ui/kit/text';

type Props = { gone: VatGone; start: string; end: string; due: string };

/** A return that has just gone: HMRC's receipt, and what is to be paid. */
export function VatReceiptCard({ gone, start, end, due }: Props) {
  const { reference, receivedAt } = gone;
  return (
    <>
      <Slab role="heading">Sent to HMRC</Slab>
      <Body>{isWithHmrc({ start, end })}</Body>
      <Card style={styles.card}>
        {reference && (
          <View>
            <Label>HMRC's reference</Label>
            <Mono selectable style={styles.reference}>
              {reference}
            </Mono>
          </View>
        )}
        <View>
          <Label>Received</Label>
          <Body>{momentWords(receivedAt)}</Body>
        </View>
        <Payment {...gone} due={due} />
      </Card>
      <BigButton title="Done" onPress={() => router.dismissTo('/vat')} />
    </>
  );
}

/**
 * The order of the tests counts: nothing owed and money owed by HMRC are settled before `pay` is
 * looked at. With `owed` at -50 the farmer reads that HMRC owes him, whatever `pay` says.
 */
function Payment({ owed, pay, chargeRef, due }: VatGone & Pick<Props, 'due'>) {
  if (owed === 0) return null;
  const sum = fmtMoney(Math.abs(owed));
  if (owed < 0) return <Body>{`HMRC owes you ${sum}. It goes to the bank account HMRC has for you.`}</Body>;
  if (pay === 'debit') return <Body>{`HMRC will take ${sum} by Direct Debit.`}</Body>;
  // Gives the sum and the day, and leaves open who moves the money.
  if (pay === 'unknown')
    return <Body>{`You owe HMRC ${sum}, due ${dayWords(due)}. With a Direct Debit they take it themselves.`}</Body>;
  // Left for a sum above zero that is neither taken by Direct Debit nor unknown; the reference is
  // added only when there is one.
  return <Body>{`Pay HMRC ${sum} by ${dayWords(due)}${chargeRef ? `, reference ${chargeRef}` : ''}.`}</Body>;
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  reference: { fontSize: 22, lineHeight: 30 },
});
