import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '@/ui/icons';
import { colors } from '@/ui/theme';
import { Card } from './Card';
import { Body } from './text';

/** What a list shows when it has nothing in it. */
export const Empty = ({ icon, children }: { icon: IconName; children: ReactNode }) => (
  <Card style={styles.card}>
    <View style={styles.icon}>
      <Icon name={icon} size={34} color={colors.flint} />
    </View>
    <Body style={styles.words}>{children}</Body>
  </Card>
);

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 12, paddingVertical: 28 },
  icon: { minHeight: 34 },
  words: { textAlign: 'center', color: colors.flint },
});
