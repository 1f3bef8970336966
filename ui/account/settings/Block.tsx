import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** What belongs together within a section, under a head of its own. */
export const Block = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.block}>
    <Heading style={styles.title}>{title}</Heading>
    {children}
  </View>
);

const styles = StyleSheet.create({
  title: { marginBottom: 10 },
  block: { paddingTop: 16, marginBottom: 12, borderTopWidth: 1, borderTopColor: colors.track },
});
