import { StyleSheet, View } from 'react-native';
import { checkLine, linkBill, notThisJob, type BillMatch } from '@/lib/money/jobBills';
import type { BillRecord } from '@/lib/store/money/bills';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Small, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import { trySave } from '@/ui/trySave';

type Props = { bill: BillRecord; match?: BillMatch };

/** Under a bill that may be for a job that the farm sent a contractor. */
export const JobMatchRow = ({ bill, match }: Props) =>
  match && (
    <View style={styles.box}>
      <Text style={styles.title}>Looks like a job you sent</Text>
      <Small>{checkLine(match, bill)}</Small>
      <View style={styles.links}>
        <LinkLine title="That's the job" onPress={() => trySave(() => linkBill(match, bill))} />
        <LinkLine title="No" onPress={() => trySave(() => notThisJob(match, bill))} />
      </View>
    </View>
  );

const styles = StyleSheet.create({
  box: {
    marginTop: 10,
    paddingTop: 10,
    paddingHorizontal: 12,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.flint,
    borderRadius: radius.control,
  },
  title: { fontWeight: '700', fontSize: 15 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24 },
});
