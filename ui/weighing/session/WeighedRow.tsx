import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { sinceLast, type Weighed } from '@/lib/weighing/session';
import { lastWeighing } from '@/lib/weighing/weighings';
import { CrossButton } from '@/ui/kit/CrossButton';
import { TagNo } from '@/ui/kit/TagNo';
import { Small, Text } from '@/ui/kit/text';
import { useOnReturn } from '@/ui/useRecords';

type Props = Weighed & { day: string; onTakeOff: (animalId: string) => void };

/** One animal weighed, with what it has gained since its last weighing. */
export const WeighedRow = memo(function WeighedRow({ animalId, tag, kg, day, onTakeOff }: Props) {
  const { data: last, loaded } = useOnReturn(lastWeighing, animalId);
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <TagNo tag={tag} />
        <Small>{loaded ? sinceLast(last, kg, day) : ' '}</Small>
      </View>
      <Text style={styles.weight}>{`${kg} kg`}</Text>
      <CrossButton label={`Take ${tag} off`} onPress={() => onTakeOff(animalId)} />
    </View>
  );
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 16,
    paddingVertical: 8,
  },
  words: { flex: 1, gap: 2 },
  weight: { fontWeight: '800', fontSize: 19 },
});
