import { StyleSheet, View } from 'react-native';
import { inputLine, inputsForBill } from '@/lib/store/land/cropInputs';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** Under a bill that waits for the farmer's word: the seed, fertiliser and spray on it, which wait with it. */
export function CropLinesOnBill({ billId }: { billId: string }) {
  const { recordsTitle } = usePack().livestock.assurance;
  const { data = [] } = useRecords(inputsForBill, billId);
  const waiting = data.filter(({ confirmed }) => confirmed === 0);
  if (!waiting.length) return null;
  return (
    <View style={styles.lines}>
      <Text style={styles.title}>{`Goes in your ${recordsTitle} when you say it’s right:`}</Text>
      {waiting.map((input) => (
        <Text key={input.id} style={styles.line}>
          {[input.product, inputLine(input)].filter(Boolean).join(' · ')}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  lines: {
    gap: 4,
    marginTop: 10,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.rule,
  },
  title: { fontSize: 14, lineHeight: 20, fontWeight: '700' },
  line: { fontSize: 14, lineHeight: 20, color: colors.inkSoft },
});
