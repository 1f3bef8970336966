import { StyleSheet, View } from 'react-native';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK } from '@/ui/herd/herdLook';
import { Card } from '@/ui/kit/Card';
import { IconDisc } from '@/ui/kit/IconDisc';
import { BigNumber, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** A herd's name over one large figure, with the words that say what it counts. */
export function HerdBanner({ herd, count, words }: { herd: Herd; count: number; words: string }) {
  const { label, icon, tile, ink } = HERD_LOOK[herd];
  return (
    <Card style={styles.banner}>
      <IconDisc name={icon} size={64} style={{ backgroundColor: tile }} />
      <View style={styles.words}>
        <Text style={styles.label}>{label}</Text>
        <BigNumber style={{ color: ink }}>{count}</BigNumber>
        <Text style={styles.about}>{words}</Text>
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  banner: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  words: { flex: 1 },
  label: { fontWeight: '800', fontSize: 17 },
  about: { fontSize: 14, color: colors.flint },
});
