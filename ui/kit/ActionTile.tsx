import { Pressable, StyleSheet } from 'react-native';
import type { IconName } from '@/ui/icons';
import { colors } from '@/ui/theme';
import { cardLook } from './Card';
import { IconDisc } from './IconDisc';
import { useLargeText, wordWide } from './largeText';
import { Text } from './text';
import { usePress } from './usePress';

type Props = {
  icon: IconName;
  title: string;
  sub?: string;
  urgent?: boolean;
  onPress?: () => unknown;
};

/** A tile that starts something. Two share a row; a lone one fills it. */
export function ActionTile({ icon, title, sub, urgent, onPress }: Props) {
  const press = usePress(onPress);
  const large = useLargeText();
  return (
    <Pressable
      role="button"
      onPress={() => press()}
      style={({ pressed }) => [styles.tile, wordWide, large && styles.whole, pressed && styles.pressed]}
    >
      <IconDisc name={icon} size={44} urgent={urgent} style={styles.disc} />
      <Text style={styles.title}>{title}</Text>
      {sub ? <Text style={styles.sub}>{sub}</Text> : null}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  tile: {
    ...cardLook,
    flexBasis: '47%',
    flexGrow: 1,
    minHeight: 108,
    padding: 16,
  },
  whole: { flexBasis: '100%' },
  pressed: { opacity: 0.85 },
  disc: { marginBottom: 10 },
  title: { fontWeight: '800', fontSize: 16.5 },
  sub: { marginTop: 3, fontSize: 12.5, color: colors.flint },
});
