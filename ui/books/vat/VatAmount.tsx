/*
 * Draws the top of a VAT return: the period, who owes whom, the amount, and a line on how it
 * stands. A return sent from here takes its amount from the boxes that were sent. One that HMRC
 * has without such a copy shows the books' figure and says so, and one still to go names the way
 * of counting and the due day.
 */
import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { dayWords, periodWords } from '@/lib/books/dateWords';
import type { VatDraft, VatSent } from '@/lib/books/vat/returns';
import { owedBy } from '@/lib/books/vat/vatWords';
import { BigNumber, Body, Label } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  vat: VatDraft;
  /** The return as it went from here. */
  sent?: VatSent;
  /** HMRC has one for the period. */
  isSent: boolean;
  start: string;
  end: string;
  due: string;
};

/** What a period's return comes to, and how it stands. */
export function VatAmount({ vat, sent, isSent, start, end, due }: Props) {
  // Read from the sent boxes where there are any, so that later changes to the books don't alter
  // it.
  const owed = sent ? owedBy(sent.boxes) : vat.owed;
  // The sign is dropped because the label tells the direction. A text of ten characters, such as
  // £12,345.67, gets the smaller type.
  const amount = fmtMoney(Math.abs(owed));
  return (
    <View style={styles.top}>
      <Body style={styles.quiet}>{periodWords(start, end)}</Body>
      <Label>{whose(owed, !!sent)}</Label>
      <BigNumber style={[styles.amount, amount.length > 9 && styles.long, owed > 0 && styles.owed]}>{amount}</BigNumber>
      <Body>
        {sent ? howSent(sent) : isSent ? BEFORE : `${COUNTED[vat.accounting] ?? COUNTED.other} Due ${dayWords(due)}.`}
      </Body>
    </View>
  );
}

/**
 * Above zero is owed to HMRC: 120 gives "You owe HMRC" and -120 "HMRC owes you". The past tense
 * needs the sent copy, so a return known only to HMRC keeps the present.
 */
function whose(owed: number, isSent: boolean) {
  if (owed > 0) return isSent ? 'You owed HMRC' : 'You owe HMRC';
  if (owed < 0) return isSent ? 'HMRC owed you' : 'HMRC owes you';
  return 'Nothing to pay';
}

const howSent = ({ at, formBundle }: VatSent) =>
  `Sent from Tavrel ${dayWords(at.slice(0, 10))}${formBundle ? ` · reference ${formBundle}` : ''}`;

const BEFORE = 'HMRC has this one. It was sent before Tavrel, so these are your books, not what was sent.';

/**
 * An accounting value without an entry takes the words of `other`.
 */
const COUNTED: Record<string, string> = {
  cash: 'Cash accounting: counted on the day the money moved.',
  other: 'Counted on the invoice and bill dates.',
};

const styles = StyleSheet.create({
  top: { gap: 4 },
  quiet: { color: colors.flint },
  amount: { fontSize: 40, lineHeight: 46 },
  long: { fontSize: 32, lineHeight: 38 },
  owed: { color: colors.twine },
});
