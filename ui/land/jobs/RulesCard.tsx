import { StyleSheet } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';

/** The rules that the job may break. */
export const RulesCard = ({ warnings }: { warnings: readonly string[] }) =>
  warnings.length > 0 && (
    <Card style={styles.card}>
      <Heading>The rules — these go in the message</Heading>
      {warnings.map((warning) => (
        <Body key={warning}>{warning}</Body>
      ))}
    </Card>
  );

const styles = StyleSheet.create({ card: { gap: 8 } });
