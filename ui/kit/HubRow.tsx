import { Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import type { IconName } from '@/ui/icons';
import { colors } from '@/ui/theme';
import { cardLook } from './Card';
import { Chevron } from './Chevron';
import { IconDisc } from './IconDisc';
import { wordWide } from './largeText';
import { Text } from './text';
import { usePress } from './usePress';

type Props = {
  icon: IconName;
  title: string;
  sub?: string;
  value?: string;
  urgent?: boolean;
  onPress?: () => unknown;
  style?: StyleProp<ViewStyle>;
};

/** A row that leads to another screen. */
export function HubRow({ icon, title, sub, value, urgent, onPress, style }: Props) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      onPress={() => press()}
      style={({ pressed }) => [styles.row, pressed && styles.pressed, style]}
    >
      <IconDisc name={icon} size={44} />
      <View style={styles.middle}>
        <View style={[styles.words, wordWide]}>
          <Text style={styles.title}>{title}</Text>
          {sub ? <Text style={styles.sub}>{sub}</Text> : null}
        </View>
        {value ? <Text style={[styles.title, styles.value, urgent && styles.urgent]}>{value}</Text> : null}
      </View>
      <Chevron />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    ...cardLook,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 72,
    paddingVertical: 14,
    paddingHorizontal: 16,
  },
  pressed: { opacity: 0.85 },
  // A long value in large text goes under the words, which would have no room beside it.
  middle: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', marginLeft: 14 },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 110 },
  title: { fontWeight: '800', fontSize: 17 },
  sub: { marginTop: 1, fontSize: 13.5, color: colors.flint },
  value: { flexShrink: 0, marginLeft: 'auto', paddingLeft: 10, marginRight: 8 },
  urgent: { color: colors.twine },
});
