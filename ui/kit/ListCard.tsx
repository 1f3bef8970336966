import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import { Card } from './Card';

/** A few rows in one card, ruled apart. A list of any length is a `ListScreen` with `card`, or inside a page a `ListBox`. */
export const ListCard = ({ children }: { children: ReactNode }) => (
  <Card style={styles.card}>
    {Children.toArray(children).map((row, i) => (
      <View key={i} style={i > 0 && styles.ruled}>
        {row}
      </View>
    ))}
  </Card>
);

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  ruled: { borderTopWidth: 1, borderTopColor: colors.track },
});
