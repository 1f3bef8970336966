import { StyleSheet, View } from 'react-native';
import { dueLine, isOverdue, receiptLine } from '@/lib/books/lists/billLists';
import type { BillMatch } from '@/lib/money/jobBills';
import type { BillRecord } from '@/lib/store/money/bills';
import type { ReceiptRecord } from '@/lib/store/money/receipts';
import { Card } from '@/ui/kit/Card';
import { useLargeText, wordsBeside } from '@/ui/kit/largeText';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Small, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { EditBill } from './BillToCheck';
import { JobMatchRow } from './JobMatchRow';
import { Thumb } from './Thumb';

type Props = {
  bill: BillRecord;
  match?: BillMatch;
  receipt?: ReceiptRecord;
  today: string;
  /** It is the one that the farmer came for. */
  sought: boolean;
  opening: boolean;
  onPaid: () => unknown;
  onView: () => unknown;
  onPhoto: (uri: string) => void;
};

export function BillToPay({ bill, match, receipt, today, sought, opening, onPaid, onView, onPhoto }: Props) {
  const { id, payee, photoUri } = bill;
  const large = useLargeText();
  return (
    <Card style={[styles.card, sought && styles.sought]}>
      <View style={[styles.line, large && styles.column]}>
        {photoUri && <Thumb uri={photoUri} label={`Photo of ${payee}`} onPress={() => onPhoto(photoUri)} />}
        <View style={[styles.words, wordsBeside, large && styles.whole]}>
          <Text style={styles.title}>{payee}</Text>
          <Small style={isOverdue(bill, today) && styles.late}>{dueLine(bill, today)}</Small>
          {receipt && <Small>{receiptLine(receipt)}</Small>}
        </View>
        <View>
          <LinkLine title="Paid ✓" onPress={onPaid} />
          <LinkLine title={opening ? 'Opening…' : 'View the bill'} disabled={opening} onPress={onView} />
          <EditBill id={id} />
        </View>
      </View>
      <JobMatchRow bill={bill} match={match} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { paddingVertical: 10 },
  sought: { borderColor: colors.wait, borderWidth: 4 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 14 },
  column: { flexDirection: 'column', flexWrap: 'nowrap', alignItems: 'stretch' },
  words: { flex: 1 },
  whole: { flex: 0, flexBasis: 'auto' },
  title: { fontWeight: '800', fontSize: 17 },
  late: { fontWeight: '700', color: colors.twine },
});
