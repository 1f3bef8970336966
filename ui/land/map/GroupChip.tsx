import { router } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { placeOf } from '@/lib/land/moveStock';
import { withHead } from '@/lib/store/herd/stockGroups';
import type { Herd } from '@/lib/store/land/whereStock';
import { Control } from '@/ui/kit/Control';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { Small, Text } from '@/ui/kit/text';
import { overMap } from './overMap';

type Props = {
  herd: Herd;
  /** Its colour on the map, or a picture of its kind. */
  mark: ReactNode;
  /** Where they are. */
  place?: string;
  /** The spoken name, where it isn't the chip's words. */
  label?: string;
  onLongPress?: () => void;
};

/** Those of a stock group who are in one place; a tap moves them. */
export function GroupChip({ herd, mark, place, label, onLongPress }: Props) {
  const large = useLargeText();
  const words = withHead(herd.group.label, herd.head);
  return (
    <Control
      label={label ?? words}
      onPress={() => router.push({ pathname: '/field-move', params: { group: herd.group.key, from: placeOf(herd) } })}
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
