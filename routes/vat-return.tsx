import { useLocalSearchParams } from 'expo-router';
import { StyleSheet } from 'react-native';
import { canBeSentFrom, countGaps } from '@/lib/books/vat/vatWords';
import { Declaration } from '@/ui/books/Declaration';
import { LacksNewest } from '@/ui/books/LacksNewest';
import { Unheard } from '@/ui/books/Unheard';
import { useVatReturn } from '@/ui/books/vat/useVatReturn';
import { VatAmount } from '@/ui/books/vat/VatAmount';
import { VatBoxes } from '@/ui/books/vat/VatBoxes';
import { VatGaps } from '@/ui/books/vat/VatGaps';
import { VatNotes } from '@/ui/books/vat/VatNotes';
import { VatReceiptCard } from '@/ui/books/vat/VatReceiptCard';
import { BigButton } from '@/ui/kit/BigButton';
import { Screen } from '@/ui/kit/Screen';
import { useToday } from '@/ui/useToday';

type Params = Partial<Record<'periodKey' | 'start' | 'end' | 'due' | 'sent', string>>;

/** One period's VAT return: what it comes to, what is still open, and its way to HMRC. */
export default function VatReturnScreen() {
  const params = useLocalSearchParams<Params>();
  const { periodKey = '', start = '', end = '', due = '' } = params;
  const { vat, declaration, sent, hasNewest, ...view } = useVatReturn({ periodKey, start, end });
  const { say, load, ticked, tick, sending, submit, gone } = view;
  const period = { start, end, due };
  const today = useToday();

  if (gone)
    return (
      <Screen style={styles.page}>
        <VatReceiptCard gone={gone} {...period} />
      </Screen>
    );
  if (!vat)
    return (
      <Screen>
        <Unheard say={say} load={load} />
      </Screen>
    );

  const isSent = !!sent || params.sent === '1';
  const isOver = end < today;
  const gaps = countGaps(vat);
  const canGo = isOver && vat.ready && ticked && !sending;
  const goes = gaps ? 'Answer the questions above first' : 'Send to HMRC';
  return (
    <Screen style={styles.page}>
      <VatAmount vat={vat} sent={sent} isSent={isSent} {...period} />
      {say !== '' && <Unheard warns say={say} load={load} />}
      {!sent && hasNewest === false && <LacksNewest />}
      {!isSent && gaps > 0 && <VatGaps holes={vat.holes} end={end} onAnswer={() => load().catch(() => {})} />}
      {!sent && <VatNotes vat={vat} start={start} />}
      <VatBoxes boxes={sent?.boxes ?? vat.boxes} lines={sent ? undefined : vat} start={start} />
      {!isSent && (
        <>
          <Declaration ticked={ticked} onTick={tick}>
            {declaration ?? ''}
          </Declaration>
          <BigButton title={sending ? 'Sending…' : isOver ? goes : canBeSentFrom(end)} off={!canGo} onPress={submit} />
        </>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 12 } });
