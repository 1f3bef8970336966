/*
 * Shows what keeps a VAT return from going, in three groups. Missing VAT amounts and unchecked
 * emailed bills are counted and lead to other screens. A missing payment day is asked for in
 * place, with one card for each gap, and onAnswer follows a successful save so that the return can
 * be worked out again.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { fmtCount, fmtMoney } from '@/lib/base/format';
import type { VatDraft, VatGap } from '@/lib/books/vat/returns';
import { setPaidOn } from '@/lib/store/money/payments';
import { Card } from '@/ui/kit/Card';
import { DateField } from '@/ui/kit/DateField';
import { HubRow } from '@/ui/kit/HubRow';
import { Body, Heading } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';

/**
 * `end` goes along to /sort-books as `returnTo`, which useMissingVat reads and passes to
 * useRecords.
 */
type Props = { holes: VatDraft['holes']; end: string; onAnswer: () => Promise<unknown> };

/** What the books don't say yet, and a return needs. */
export function VatGaps({ holes: { vatUnknown, billsToConfirm, paidNoDate }, end, onAnswer }: Props) {
  return (
    <>
      <Heading style={styles.heading}>Before it can go</Heading>
      <Body>HMRC can't be sent a gap. Each of these needs an answer.</Body>
      {vatUnknown.length > 0 && (
        <HubRow
          icon="receipt"
          title={`${vatUnknown.length} with no VAT filled in`}
          sub="Say how much VAT, or none"
          onPress={() => router.push({ pathname: '/sort-books', params: { returnTo: end } })}
        />
      )}
      {billsToConfirm.length > 0 && (
        <HubRow
          icon="envelope"
          title={`${fmtCount(billsToConfirm.length, 'emailed bill')} to check`}
          sub="Read off an email; check they're right"
          onPress={() => router.push('/ledger')}
        />
      )}
      {paidNoDate.map((gap) => (
        <PaidCard key={`${gap.kind} ${gap.id}`} gap={gap} onAnswer={onAnswer} />
      ))}
    </>
  );
}

/** Takes the day on which something was paid. A receipt has its own day, so none is asked for. */
function PaidCard({ gap, onAnswer }: { gap: VatGap } & Pick<Props, 'onAnswer'>) {
  const [day, pick] = useState<string>(); // stays to be seen until the return was worked out anew
  // Shows the picked day at once and takes it out again if the save fails, so the field doesn't
  // keep a day that wasn't stored. onAnswer waits for the save, since a return worked out earlier
  // would still have the gap.
  const answer = async (picked: string) => {
    pick(picked);
    if (await trySave(() => setPaidOn(gap.kind, gap.id, picked))) await onAnswer();
    else pick(undefined);
  };
  return (
    <Card style={styles.card}>
      <Heading>{`${gap.who} · ${fmtMoney(gap.total)}`}</Heading>
      <Body>Marked paid, but not when. On cash accounting that decides which quarter it's in.</Body>
      {gap.kind !== 'receipt' && <DateField past label="Paid on" value={day} onChange={answer} />}
    </Card>
  );
}

const styles = StyleSheet.create({ heading: { marginTop: 12 }, card: { gap: 8, paddingBottom: 0 } });
