import { StyleSheet, View } from 'react-native';
import { herdTotals } from '@/lib/store/herd/herdTotals';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK, HERDS, openHerd } from '@/ui/herd/herdLook';
import { cardLook } from '@/ui/kit/Card';
import { Chevron } from '@/ui/kit/Chevron';
import { Control } from '@/ui/kit/Control';
import { IconDisc } from '@/ui/kit/IconDisc';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { Loaded } from '@/ui/kit/Loaded';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';

/** The way into each herd, with its head count: three wide boxes, or three small ones in a row. */
export function HerdBoxes({ big = false }: { big?: boolean }) {
  const records = useRecords(herdTotals);
  const large = useLargeText();
  const Box = big ? BigBox : SmallBox;
  return (
    <Loaded records={records}>
      {(totals) => (
        <View style={[styles.boxes, !big && !large && styles.row]}>
          {HERDS.map((herd) => (
            <Box key={herd} herd={herd} count={totals[herd]} coming={!!records.coming} />
          ))}
        </View>
      )}
    </Loaded>
  );
}

type BoxProps = { herd: Herd; count: number; coming: boolean };

function BigBox({ herd, count, coming }: BoxProps) {
  const { label, icon, unit, tile } = HERD_LOOK[herd];
  const large = useLargeText();
  // Cattle that are here already come in from a list: under Record their arrival would be reported.
  const none = coming ? 'Still to come' : herd === 'sheep' ? 'Put them in from Record' : 'None yet';
  const soFar = coming ? ' so far' : '';
  return (
    <Control
      label={`${label}, ${count || !coming ? count + soFar : none}`}
      onPress={() => openHerd(herd)}
      style={[cardLook, styles.big]}
    >
      <IconDisc
        name={icon}
        size={large ? 64 : 96}
        iconSize={large ? 34 : 52}
        style={{ flexShrink: 1, backgroundColor: tile }}
      />
      <View aria-hidden style={[styles.words, wordWide]}>
        <Text style={styles.bigLabel}>{label}</Text>
        <Text style={styles.bigCount}>{count ? `${count} ${unit}${soFar}` : none}</Text>
      </View>
      <Chevron />
    </Control>
  );
}

function SmallBox({ herd, count }: BoxProps) {
  const { label, icon, tile } = HERD_LOOK[herd];
  return (
    <Control label={`${label}, ${count}`} onPress={() => openHerd(herd)} style={[cardLook, styles.small, wordWide]}>
      <IconDisc name={icon} size={44} iconSize={26} style={{ backgroundColor: tile }} />
      <View aria-hidden>
        <Text style={styles.smallLabel}>{label}</Text>
        <Text style={styles.smallCount}>{count}</Text>
      </View>
    </Control>
  );
}

const styles = StyleSheet.create({
  boxes: { gap: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap' },
  big: { flexDirection: 'row', alignItems: 'center', gap: 16, minHeight: 128, padding: 15 },
  words: { flex: 1 },
  bigLabel: { fontWeight: '800', fontSize: 24 },
  bigCount: { marginTop: 2, fontSize: 15, color: colors.flint },
  small: { flexGrow: 1, flexShrink: 1, flexBasis: 0, alignItems: 'flex-start', padding: 12 },
  smallLabel: { marginTop: 8, fontWeight: '700', fontSize: 13, color: colors.flint },
  smallCount: { fontWeight: '800', fontSize: 24 },
});
