import { Image, Pressable, StyleSheet } from 'react-native';
import { usePicture } from '@/ui/money/papers/usePicture';
import { colors, radius, touch } from '@/ui/theme';

type Props = { uri: string; label: string; onPress: () => void };

/** A paper's photo in a list, to see it in full. Nothing is drawn where it can't be found. */
export function Thumb({ uri, label, onPress }: Props) {
  const picture = usePicture(uri);
  if (picture === null) return null;
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.frame, pressed && styles.pressed]}
    >
      {picture && <Image source={{ uri: picture }} resizeMode="cover" style={styles.picture} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  frame: {
    width: touch.min,
    height: touch.min,
    borderRadius: radius.chip,
    overflow: 'hidden',
    backgroundColor: colors.track,
  },
  pressed: { opacity: 0.7 },
  picture: { width: '100%', height: '100%' },
});
