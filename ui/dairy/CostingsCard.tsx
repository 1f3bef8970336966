import { StyleSheet, View } from 'react-native';
import type { DairyCostings } from '@/lib/dairy/costings';
import { sharePages, shareSheet } from '@/lib/dairy/sharing';
import { litresText, pence, plain, pounds } from '@/lib/dairy/words';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Figure } from '@/ui/kit/Figure';
import { useLargeText } from '@/ui/kit/largeText';
import { Small } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import type { useMaking } from '@/ui/useMaking';

type Props = { pack: DairyCostings; making: ReturnType<typeof useMaking<'pdf' | 'csv'>> };

/** What is shared is what is shown. */
export function CostingsCard({ pack, making: { busy, make } }: Props) {
  const { milk, key, notes, costsFrom } = pack;
  return (
    <Card style={styles.card}>
      <View style={styles.keys}>
        <Key label="Milk price a litre" value={pence(milk.ppl)} />
        <Key label="Litres" value={litresText(milk.litres)} />
        <Key label="Feed a litre" value={pence(key.feedPpl)} />
        <Key label="Margin over feed a litre" value={pence(key.mopfPpl)} />
        <Key label="Litres a cow a day" value={plain(key.litresPerCowPerDay)} />
        <Key label="Margin over feed" value={pounds(key.mopf)} />
      </View>
      {notes.slice(0, 2).map((note) => (
        <Small key={note}>{note}</Small>
      ))}
      <Pair>
        <BigButton
          half
          title={busy ? 'Making it…' : 'Share the PDF'}
          off={!!busy}
          onPress={() => make('pdf', () => sharePages(pack))}
        />
        <BigButton
          half
          variant="ghost"
          title="Spreadsheet"
          off={!!busy}
          onPress={() => make('csv', () => shareSheet(pack))}
        />
      </Pair>
      <Small>
        {`For your costings adviser: Promar for a Tesco contract, or whoever does yours. Costs are from ${costsFrom}.`}
      </Small>
    </Card>
  );
}

function Key({ label, value }: { label: string; value: string }) {
  const large = useLargeText();
  return (
    <View style={[styles.key, large && styles.line]}>
      <Figure style={styles.value}>{value}</Figure>
      <Small>{label}</Small>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  keys: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  key: {
    flexBasis: '45%',
    flexGrow: 1,
    padding: 12,
    backgroundColor: colors.well,
    borderRadius: radius.control,
  },
  line: { flexBasis: '100%' },
  value: { fontSize: 24, lineHeight: 30 },
});
