import { StyleSheet, type ColorValue } from 'react-native';
import { colors } from '@/ui/theme';
import { Text } from './text';

/** Marks a row that leads on. A picture to the eye only, so a screen reader skips it. */
export const Chevron = ({ color = colors.flint }: { color?: ColorValue }) => (
  <Text aria-hidden style={[styles.chevron, { color }]}>
    ›
  </Text>
);

const styles = StyleSheet.create({
  chevron: { fontWeight: '700', fontSize: 22, lineHeight: 24 },
});
