import { router } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { withHead, type StockGroup } from '@/lib/store/herd/stockGroups';
import { Control } from '@/ui/kit/Control';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { Small, Text } from '@/ui/kit/text';
import { overMap } from './overMap';

type Props = {
  group: StockGroup;
  /** The group's colour on the map, or a picture of its kind. */
  mark: ReactNode;
  /** Where it is. */
  place?: string;
  /** The spoken name, where it isn't the chip's words. */
  label?: string;
  onLongPress?: () => void;
};

/** A stock group; a tap moves it. */
export function GroupChip({ group, mark, place, label, onLongPress }: Props) {
  const large = useLargeText();
  const words = withHead(group.label, group.count);
  return (
    <Control
      label={label ?? words}
      onPress={() => router.push({ pathname: '/field-move', params: { group: group.key } })}
      onLongPress={onLongPress}
      style={[styles.chip, wordWide, large && styles.whole]}
    >
      {mark}
      <View aria-hidden style={styles.words}>
        <Text style={styles.label}>{words}</Text>
        {place && <Small style={styles.place}>{place}</Small>}
      </View>
    </Control>
  );
}

const styles = StyleSheet.create({
  chip: {
    ...overMap,
    overflow: 'hidden',
    flexBasis: '45%',
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 6,
  },
  whole: { flexBasis: '100%' },
  words: { flex: 1 },
  label: { fontWeight: '700', fontSize: 15 },
  place: { fontSize: 13, lineHeight: 17 },
});
