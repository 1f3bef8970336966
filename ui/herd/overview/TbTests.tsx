import { StyleSheet, View } from 'react-native';
import { pastDay } from '@/lib/base/when';
import { isSure } from '@/lib/device/dialogs';
import { tbTestLine } from '@/lib/herd/overview/healthLists';
import { deleteTbTest, type TbTest } from '@/lib/store/health/tb';
import { RowsBox } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { Heading, Hint } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';

/** The TB tests on record. A press takes one away that was written down wrongly. */
export const TbTests = ({ tests }: { tests: readonly TbTest[] }) => (
  <View style={styles.tests}>
    <Heading>Tests on record</Heading>
    <Hint style={styles.hint}>One recorded by mistake? Tap it to delete it.</Hint>
    <RowsBox rows={tests}>
      {(test) => <Row title={pastDay(test.testedOn)} sub={tbTestLine(test)} onPress={() => remove(test)} />}
    </RowsBox>
  </View>
);

async function remove(test: TbTest) {
  const what = `${pastDay(test.testedOn)}: ${tbTestLine(test)}. If only its day or result was wrong, delete it, then record it again.`;
  if (await isSure('Delete this TB test?', what, 'Delete')) await takeOut(() => deleteTbTest(test.id));
}

const styles = StyleSheet.create({ tests: { gap: 8, marginTop: 24 }, hint: { marginTop: 0 } });
