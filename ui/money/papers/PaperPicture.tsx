import { Image, StyleSheet, View } from 'react-native';
import { colors, radius } from '@/ui/theme';
import { usePicture } from './usePicture';

type Props = { address: string; label: string; height: number };

/** A paper's photo across the page, cropped to fill. Nothing is drawn where it can't be found. */
export function PaperPicture({ address, label, height }: Props) {
  const uri = usePicture(address);
  if (uri === null) return null;
  return (
    <View style={[styles.frame, { height }]}>
      {uri && <Image source={{ uri }} resizeMode="cover" role="img" aria-label={label} style={styles.picture} />}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { width: '100%', borderRadius: radius.card, overflow: 'hidden', backgroundColor: colors.track },
  picture: { width: '100%', height: '100%' },
});
