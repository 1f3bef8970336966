import { StyleSheet, View } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { pageWide, useInsets } from '@/ui/kit/Frame';
import { colors } from '@/ui/theme';

/** Keeps the button that saves in sight on a long page. */
export function SaveBar({ onSave }: { onSave: () => unknown }) {
  const { bottom } = useInsets();
  return (
    <View style={[styles.bar, { paddingBottom: Math.max(12, bottom) }]}>
      <BigButton title="Save changes" onPress={onSave} style={styles.button} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    paddingTop: 12,
    paddingHorizontal: 20,
    backgroundColor: colors.bg,
    borderTopWidth: 1,
    borderTopColor: colors.edge,
  },
  button: { ...pageWide },
});
