import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { Mono, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  title: string;
  /** The day as it is stored, and what else belongs beside it. */
  dated: string;
  children?: ReactNode;
};

/** An entry of a book that is kept day by day. */
export const DatedCard = ({ title, dated, children }: Props) => (
  <Card style={styles.card}>
    <Text style={styles.title}>{title}</Text>
    <Mono style={styles.dated}>{dated}</Mono>
    {children}
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 4, paddingVertical: 14, paddingHorizontal: 16 },
  title: { fontWeight: '700', fontSize: 17 },
  dated: { color: colors.flint },
});
