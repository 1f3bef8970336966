import { useEffect, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { pictureAt } from '@/lib/device/files';
import { colors, radius } from '@/ui/theme';

type Props = { address: string; label: string; height: number };

/** A paper's photo across the page, cropped to fill. Nothing is drawn where it can't be found. */
export function PaperPicture({ address, label, height }: Props) {
  const [found, setFound] = useState<{ address: string; uri: string | null }>();
  useEffect(() => {
    let left = false;
    const show = (uri: string | null) => left || setFound({ address, uri });
    pictureAt(address).then(show, () => show(null));
    return () => void (left = true);
  }, [address]);
  const uri = found?.address === address ? found.uri : undefined;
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
