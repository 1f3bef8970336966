import { Pressable, StyleSheet } from 'react-native';
import { qualityLine, statementMonth } from '@/lib/dairy/statementWords';
import { pence, pounds } from '@/lib/dairy/words';
import { isSure } from '@/lib/device/dialogs';
import { deleteMilk, pplOf, type MilkStatement } from '@/lib/store/money/milk';
import { Row } from '@/ui/kit/Row';
import { Small, Text } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';

/** A month's milk. A long press deletes its statement. */
export const StatementRow = ({ statement }: { statement: MilkStatement }) => (
  <Pressable
    role="button"
    accessibilityHint="Press and hold to delete it"
    onLongPress={() => remove(statement)}
    style={({ pressed }) => pressed && styles.pressed}
  >
    <Row
      title={statementMonth(statement)}
      sub={qualityLine(statement)}
      value={
        <>
          <Text style={styles.price}>{pence(pplOf(statement))}</Text>
          <Small style={styles.money}>{pounds(statement.gross)}</Small>
        </>
      }
    />
  </Pressable>
);

async function remove(statement: MilkStatement) {
  const question = `Delete ${statementMonth(statement)}?`;
  if (await isSure(question, 'It comes off the books too, on every phone on the farm.', 'Delete'))
    await takeOut(() => deleteMilk(statement));
}

const styles = StyleSheet.create({
  pressed: { opacity: 0.6 },
  price: { fontWeight: '800', fontSize: 17, textAlign: 'right' },
  money: { textAlign: 'right' },
});
