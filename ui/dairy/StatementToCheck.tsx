import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { readLine, statementMonth } from '@/lib/dairy/statementWords';
import type { MilkStatement } from '@/lib/store/money/milk';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** A statement that was read off an e-mail, for the farmer to check. */
export const StatementToCheck = ({ statement }: { statement: MilkStatement }) => (
  <Card style={styles.card}>
    <Body style={styles.title}>{`${statement.buyer || 'Milk statement'} · ${statementMonth(statement)}`}</Body>
    <Small>{readLine(statement)}</Small>
    <BigButton
      title="Check and add to the books"
      onPress={() => router.push({ pathname: '/new/money-in', params: { milkId: statement.id } })}
      style={styles.button}
    />
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 4, borderColor: colors.twine },
  title: { fontWeight: '800', color: colors.ink },
  button: { marginTop: 8 },
});
