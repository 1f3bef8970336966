import { StyleSheet, View } from 'react-native';
import { fmtDate } from '@/lib/base/format';
import type { PaperLines, ReadLine } from '@/lib/money/papers/papers';
import { INPUT_KINDS, inputLine, tidyMapp } from '@/lib/store/land/cropInputs';
import { Card } from '@/ui/kit/Card';
import { CrossButton } from '@/ui/kit/CrossButton';
import { Label, Small, Text } from '@/ui/kit/text';
import { usePack } from '@/ui/useRegion';

type Props = {
  medicines: ReadLine[];
  setMedicines: (lines: ReadLine[]) => void;
  inputs: ReadLine[];
  setInputs: (lines: ReadLine[]) => void;
};

/** What was read off a paper for the farm's other records; each line can be left out. */
export function BillLines({ medicines, setMedicines, inputs, setInputs }: Props) {
  const { recordsTitle } = usePack().livestock.assurance;
  if (!medicines.length && !inputs.length) return null;
  return (
    <Card style={styles.card}>
      <Label>{`Into your ${recordsTitle} too`}</Label>
      <Lines lines={medicines} setLines={setMedicines} describe={medicineLine} />
      <Lines lines={inputs} setLines={setInputs} describe={cropLine} />
      <Small>Tap ✕ to leave one out. Anything the paper didn’t say, fill in later on the record.</Small>
    </Card>
  );
}

/** The same for a form that holds both lists as one. */
export const linesIn = ({ lines, setLines }: { lines: PaperLines; setLines: (lines: PaperLines) => void }): Props => ({
  ...lines,
  setMedicines: (medicines) => setLines({ ...lines, medicines }),
  setInputs: (inputs) => setLines({ ...lines, inputs }),
});

type LinesProps = { lines: ReadLine[]; setLines: (lines: ReadLine[]) => void; describe: (line: ReadLine) => string };

const Lines = ({ lines, setLines, describe }: LinesProps) =>
  lines.map((line, i) => (
    <View key={i} style={styles.line}>
      <View style={styles.words}>
        <Text style={styles.product}>{line.product}</Text>
        <Small>{describe(line)}</Small>
      </View>
      <CrossButton
        label={`Leave ${line.product ?? ''} out`}
        onPress={() => setLines(lines.filter((_, at) => at !== i))}
      />
    </View>
  ));

const joined = (parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ');

const medicineLine = ({ quantity, batch, expiry }: ReadLine) =>
  joined(['Medicine', quantity, batch ? `batch ${batch}` : 'no batch on it', expiry && `expires ${fmtDate(expiry)}`]);

const cropLine = (line: ReadLine) =>
  joined([INPUT_KINDS.find(({ key }) => key === line.kind)?.label, inputLine({ ...line, mapp: tidyMapp(line.mapp) })]);

const styles = StyleSheet.create({
  card: { gap: 12, marginBottom: 18 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  product: { fontSize: 16, fontWeight: '700' },
});
