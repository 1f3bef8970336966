import { Pressable, StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '@/ui/icons';
import { Chevron } from '@/ui/kit/Chevron';
import { Small, Text } from '@/ui/kit/text';
import { overMap } from './overMap';

type Props = { icon: IconName; title: string; sub?: string; onPress: () => void };

/** A strip over the map that opens more of what it tells. Its words keep to their lines, so that the map stays in sight. */
export const StripLine = ({ icon, title, sub, onPress }: Props) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.strip, pressed && styles.pressed]}>
    <Icon name={icon} size={24} />
    <View style={styles.words}>
      <Text numberOfLines={sub ? 1 : 2} style={styles.title}>
        {title}
      </Text>
      {sub && (
        <Small numberOfLines={1} style={styles.sub}>
          {sub}
        </Small>
      )}
    </View>
    <Chevron />
  </Pressable>
);

const styles = StyleSheet.create({
  strip: { ...overMap, flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 12, paddingVertical: 4 },
  pressed: { opacity: 0.85 },
  words: { flex: 1 },
  title: { fontWeight: '700', fontSize: 15 },
  sub: { fontSize: 13, lineHeight: 18 },
});
