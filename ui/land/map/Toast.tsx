import { StyleSheet } from 'react-native';
import { Live } from '@/ui/kit/Live';
import { Text } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';

/** Tells how far something is that goes on while the map is used. */
export const Toast = ({ children }: { children: string }) => (
  <Live role="status" style={styles.toast}>
    <Text style={styles.words}>{children}</Text>
  </Live>
);

const styles = StyleSheet.create({
  toast: {
    minHeight: touch.min,
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 8,
    backgroundColor: colors.ink,
    borderRadius: touch.radius,
    pointerEvents: 'none',
  },
  words: { fontWeight: '700', fontSize: 15, textAlign: 'center', color: colors.bg },
});
