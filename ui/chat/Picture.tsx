import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import { Body } from '@/ui/kit/text';
import { usePicture } from '@/ui/money/papers/usePicture';
import { colors, radius } from '@/ui/theme';

type Props = { address: string; size?: number };

/** A message's picture, cropped to a square; a word in its place where the phone has it no more. */
export function Picture({ address, size = 220 }: Props) {
  const uri = usePicture(address);
  const [unread, setUnread] = useState<string>();
  if (uri === null || unread === address) return <Body style={styles.gone}>Photo</Body>;
  const square = { width: size, height: size, borderRadius: size > 100 ? radius.card : radius.chip };
  // Android would hold each photo at its full size in memory, and there may be hundreds.
  return (
    <Image
      source={uri ? { uri } : undefined}
      onError={() => setUnread(address)}
      resizeMode="cover"
      resizeMethod="resize"
      accessible
      role="img"
      aria-label="Photo"
      style={[styles.picture, square]}
    />
  );
}

const styles = StyleSheet.create({
  picture: { backgroundColor: colors.track },
  gone: { fontStyle: 'italic' },
});
