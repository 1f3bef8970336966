import { StyleSheet, View } from 'react-native';
import { filled, type GroupEntry } from '@/lib/herd/overview/herdGroups';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK, openHerd } from '@/ui/herd/herdLook';
import { cardLook } from '@/ui/kit/Card';
import { Chevron } from '@/ui/kit/Chevron';
import { Control } from '@/ui/kit/Control';
import { Empty } from '@/ui/kit/Empty';
import { Body, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** How a herd divides into groups, each with its share of the whole. */
export function GroupTiles({ herd, groups }: { herd: Herd; groups: readonly GroupEntry[] }) {
  const { icon, unit } = HERD_LOOK[herd];
  if (!groups.length) return <Empty icon={icon}>Nothing in any group yet.</Empty>;
  const counts = groups.map(({ count }) => count);
  const sum = counts.reduce((all, count) => all + count, 0);
  return (
    <View style={styles.tiles}>
      <Body>{`${sum} ${unit} in ${filled(groups).length} groups. Tap one to see who’s in it.`}</Body>
      {groups.map((entry) => (
        <GroupTile key={entry.group} herd={herd} entry={entry} sum={sum} most={Math.max(...counts)} />
      ))}
    </View>
  );
}

type TileProps = { herd: Herd; entry: GroupEntry; sum: number; most: number };

function GroupTile({ herd, entry: { group, label = group, count }, sum, most }: TileProps) {
  const { label: name, ink, tint } = HERD_LOOK[herd];
  const share = `${Math.round((count * 100) / sum)}% of the ${name.toLowerCase()}`;
  return (
    <Control
      label={`${label}, ${count}`}
      disabled={!count}
      onPress={() => openHerd(herd, { view: 'groups', group })}
      style={[styles.tile, { backgroundColor: tint }, !count && styles.none]}
    >
      <View aria-hidden style={styles.line}>
        <View style={styles.words}>
          <Text style={styles.label}>{label}</Text>
          <Text style={styles.share}>{count ? share : 'None at the moment'}</Text>
        </View>
        <Text style={styles.count}>{count}</Text>
        {count ? <Chevron /> : <View style={styles.noChevron} />}
      </View>
      <View style={styles.track}>
        {count > 0 && (
          <View style={[styles.bar, { width: `${Math.max(2, (count * 100) / most)}%`, backgroundColor: ink }]} />
        )}
      </View>
    </Control>
  );
}

const styles = StyleSheet.create({
  tiles: { gap: 12 },
  tile: { ...cardLook, gap: 12, padding: 16 },
  none: { opacity: 0.5 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1 },
  label: { fontWeight: '800', fontSize: 17 },
  share: { marginTop: 1, fontSize: 13.5, color: colors.flint },
  count: { fontWeight: '800', fontSize: 24 },
  noChevron: { width: 9 },
  track: { height: 6, borderRadius: 3, backgroundColor: colors.well, overflow: 'hidden' },
  bar: { height: 6, borderRadius: 3, opacity: 0.45 },
});
