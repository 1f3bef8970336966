import { Image, Pressable, StyleSheet } from 'react-native';
import { DialogFrame } from '@/ui/kit/DialogFrame';
import { Text } from '@/ui/kit/text';
import { useSettling } from '@/ui/kit/useSettling';
import { usePicture } from '@/ui/money/papers/usePicture';
import { colors, touch } from '@/ui/theme';

type Props = { uri: string; onClose: () => void };

/** A paper's photo over the whole screen. */
export function PhotoViewer({ uri, onClose }: Props) {
  const picture = usePicture(uri);
  const settling = useSettling(); // or the second of two quick taps would close it
  return (
    <DialogFrame title="Photo" onBack={onClose}>
      <Pressable role="button" onPress={onClose} style={[styles.ground, settling]}>
        {picture && (
          <Image
            source={{ uri: picture }}
            resizeMode="contain"
            role="img"
            aria-label="The photo"
            style={styles.photo}
          />
        )}
        {picture === null && <Text style={styles.words}>This photo isn’t on this phone any more.</Text>}
        <Text style={styles.words}>Tap anywhere to close</Text>
      </Pressable>
    </DialogFrame>
  );
}

const styles = StyleSheet.create({
  ground: { flex: 1, justifyContent: 'flex-end', paddingVertical: 40, backgroundColor: colors.black },
  photo: { flex: 1, width: '100%' },
  words: { minHeight: touch.min, paddingTop: 16, textAlign: 'center', fontSize: 16, color: colors.milkFixed },
});
