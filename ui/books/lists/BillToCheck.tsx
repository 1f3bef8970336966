import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { emailedLine, looksLikeStatement, alikeLine } from '@/lib/books/lists/billLists';
import type { BillMatch } from '@/lib/money/jobBills';
import { confirmBill, type BillRecord } from '@/lib/store/money/bills';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Small, Text } from '@/ui/kit/text';
import { CropLinesOnBill } from '@/ui/money/papers/CropLinesOnBill';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { askBinBill } from './askDelete';
import { JobMatchRow } from './JobMatchRow';

type Props = { bill: BillRecord; alike?: BillRecord; match?: BillMatch; opening: boolean; onView: () => unknown };

/** What was read off an e-mail, for the farmer to say whether it is right. */
export const BillToCheck = ({ bill, alike, match, opening, onView }: Props) => (
  <Card style={styles.card}>
    <Text style={styles.title}>
      {`${bill.payee} · ${bill.amount === null ? 'amount not read' : fmtMoney(bill.amount)}`}
    </Text>
    <Small>{emailedLine(bill)}</Small>
    {bill.subject ? <Small numberOfLines={1}>{`“${bill.subject}”`}</Small> : null}
    {bill.reference ? <Small numberOfLines={2}>{bill.reference}</Small> : null}
    <JobMatchRow bill={bill} match={match} />
    <CropLinesOnBill billId={bill.id} />
    {alike && <Small style={styles.warning}>{alikeLine(alike, bill)}</Small>}
    {looksLikeStatement(bill) && (
      <Small style={styles.warning}>
        Looks like a statement — the invoices on it are the bills. If you have those, this one is “Not a bill”.
      </Small>
    )}
    <View style={styles.links}>
      <LinkLine title={opening ? 'Opening…' : 'View the bill'} disabled={opening} onPress={onView} />
      <EditBill id={bill.id} />
    </View>
    <Pair>
      <BigButton half title="That's right" onPress={() => trySave(() => confirmBill(bill.id))} />
      <BigButton half variant="ghost" title="Not a bill" onPress={() => askBinBill(bill)} />
    </Pair>
  </Card>
);

export const EditBill = ({ id }: Pick<BillRecord, 'id'>) => (
  <LinkLine title="Edit" onPress={() => router.push({ pathname: '/new/bill', params: { edit: id } })} />
);

const styles = StyleSheet.create({
  card: { borderColor: colors.wait, borderWidth: 1.5 },
  title: { fontWeight: '800', fontSize: 17, marginBottom: 2 },
  warning: { marginTop: 8, color: colors.twine },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24 },
});
