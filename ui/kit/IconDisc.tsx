import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { Icon, type IconName } from '@/ui/icons';
import { colors } from '@/ui/theme';

/** The colours of the attention levels: red is urgent, amber this week, green this month. */
export const LEVEL = {
  red: { ink: colors.stop, tint: colors.stopTint },
  amber: { ink: colors.wait, tint: colors.waitTint },
  green: { ink: colors.go, tint: colors.goTint },
} as const;

const PLAIN = { ink: colors.ink, tint: colors.well };
const URGENT = { ink: colors.twine, tint: colors.twineTint };

type Props = {
  name: IconName;
  size?: number;
  iconSize?: number;
  level?: keyof typeof LEVEL;
  urgent?: boolean;
  style?: StyleProp<ViewStyle>;
};

export function IconDisc({ name, size = 40, iconSize, level, urgent, style }: Props) {
  const { ink, tint } = level ? LEVEL[level] : urgent ? URGENT : PLAIN;
  const borderRadius = size >= 80 ? 24 : size >= 56 ? 16 : size >= 44 ? 12 : 11;
  return (
    <View style={[styles.disc, { width: size, height: size, borderRadius, backgroundColor: tint }, style]}>
      <Icon name={name} size={iconSize ?? (size >= 56 ? 30 : size >= 44 ? 26 : 22)} color={ink} />
    </View>
  );
}

const styles = StyleSheet.create({
  disc: { flexShrink: 0, alignItems: 'center', justifyContent: 'center' },
});
