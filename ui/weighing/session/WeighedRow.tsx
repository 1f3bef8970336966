import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { lastWeighing } from '@/lib/store/herd/weighings';
import { sinceLast, type Weighed } from '@/lib/weighing/session/session';
import { CrossButton } from '@/ui/kit/CrossButton';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { TagNo } from '@/ui/kit/TagNo';
import { Small, Text } from '@/ui/kit/text';
import { useOnReturn } from '@/ui/useRecords';

type Props = Weighed & {
  day: string;
  /** It was weighed last: whose weight was taken is read from the other side of the crush. */
  newest: boolean;
  onTakeOff: (animalId: string) => void;
};

/** One animal weighed, with what it has gained since its last weighing. */
export const WeighedRow = memo(function WeighedRow({ animalId, tag, kg, day, newest, onTakeOff }: Props) {
  const large = useLargeText();
  const { data: last, loaded } = useOnReturn(lastWeighing, animalId);
  return (
    <View style={styles.row}>
      <View style={[styles.words, wordWide, large && styles.line]}>
        <TagNo tag={tag} size={newest ? 'l' : 'm'} />
        <Small>{loaded ? sinceLast(last, kg, day) : ' '}</Small>
      </View>
      <View style={styles.end}>
        <Text style={[styles.weight, newest && styles.newest]}>{`${kg} kg`}</Text>
        <CrossButton label={`Take ${tag} off`} onPress={() => onTakeOff(animalId)} />
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  // In large text the weight stands under the tag.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, padding: 10, paddingLeft: 16 },
  words: { flex: 1, gap: 2 },
  line: { flexBasis: '100%' },
  end: { flexDirection: 'row', alignItems: 'center', gap: 12, marginLeft: 'auto' },
  weight: { fontWeight: '800', fontSize: 19 },
  newest: { fontSize: 26 },
});
