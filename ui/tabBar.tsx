import type { BottomTabBarButtonProps } from 'expo-router/js-tabs';
import { Image, Pressable, StyleSheet, View, type ColorValue, type TextStyle } from 'react-native';
import tag from '@/assets/record-tag.png';
import { Path, Svg } from '@/lib/device/svg';
import { Icon } from './icons';
import { Text } from './kit/text';
import { colors } from './theme';
import { useUnreadReplies } from './useUnreadReplies';

export const TabLabel = ({ color, children }: { color: ColorValue; children: string }) => (
  <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={[styles.label, { color }]}>
    {children}
  </Text>
);

/** The farm, with a dot while replies of the support staff are unread. */
export function HomeIcon({ color }: { color: ColorValue }) {
  const unread = useUnreadReplies();
  return (
    <View>
      <Icon name="farm" size={24} color={color} />
      {unread > 0 && <View role="img" aria-label={`${unread} unread`} style={styles.dot} />}
    </View>
  );
}

/** The Record tab: an ear tag that stands out above the bar. */
export const RecordButton = ({ ref, style, children, ...rest }: BottomTabBarButtonProps) => (
  <Pressable {...rest} role="button" aria-selected={undefined} aria-label="Record" style={styles.slot}>
    <View style={styles.raised}>
      <Image source={tag} resizeMode="contain" style={styles.tag} />
      <Svg width={26} height={26} viewBox="0 0 24 24" style={styles.plus}>
        <Path d="M12 3.5v17M3.5 12h17" stroke={colors.onTwine} strokeWidth={3} strokeLinecap="round" />
      </Svg>
    </View>
  </Pressable>
);

const styles = StyleSheet.create({
  // A browser can't cap how much larger a text is drawn, so there the label stays as it is.
  label: { fontSize: 11, fontWeight: '700', paddingBottom: 4, textSizeAdjust: '100%' } as TextStyle,
  dot: {
    position: 'absolute',
    top: -2,
    right: -5,
    width: 11,
    height: 11,
    borderRadius: 6,
    borderWidth: 2,
    borderColor: colors.surface,
    backgroundColor: colors.twineFixed,
  },
  slot: { flex: 1, alignItems: 'center', justifyContent: 'flex-start' },
  raised: { width: 57, height: 76, marginTop: -40, alignItems: 'center', justifyContent: 'center' },
  tag: { width: 57, height: 76 },
  plus: { position: 'absolute', top: 36 },
});
