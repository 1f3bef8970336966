import { StyleSheet, View } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import type { FenceInHand } from '@/lib/land/fence/fencing';
import { lengthText } from '@/lib/store/land/areaUnit';
import { Card } from '@/ui/kit/Card';
import { Body, Slab, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** How long the fence is, and what it takes. */
export function FenceBillCard({ bill, type, spacing, gateways }: FenceInHand) {
  if (!bill) return null;
  const about = [type.label, `stakes every ${spacing} m`, gateways > 0 && fmtCount(gateways, 'gateway')];
  return (
    <Card style={styles.card}>
      <Slab>{lengthText(bill.metres)}</Slab>
      <Body>{about.filter(Boolean).join(' · ')}</Body>
      {bill.lines.map(({ what, qty, note }) => (
        <View key={what} style={styles.row}>
          <Body style={styles.count}>{qty || '—'}</Body>
          <View style={styles.words}>
            <Body style={styles.what}>{what}</Body>
            {note && <Small>{note}</Small>}
          </View>
        </View>
      ))}
      <Small>About — 5% added to rolls and coils for joins. Check the ground on the day.</Small>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  row: { flexDirection: 'row', gap: 12, paddingTop: 8, borderTopWidth: 1, borderTopColor: colors.track },
  count: { minWidth: 44, textAlign: 'right', fontWeight: '800', color: colors.ink },
  words: { flex: 1 },
  what: { fontWeight: '700', color: colors.ink },
});
