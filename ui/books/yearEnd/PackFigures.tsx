import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { packProfit, packSum } from '@/lib/books/yearEnd/packWords';
import type { YearEndPack } from '@/lib/books/yearEnd/yearEndPack';
import { Card } from '@/ui/kit/Card';
import { Figure } from '@/ui/kit/Figure';
import { Body, Label } from '@/ui/kit/text';

const NO_TYPE =
  'Say what kind of business it is in Farm settings › VAT and tax — a sole trader, a partnership or a company — so the pack is laid out the right way.';

/** What a year's accounts come to, and how. */
export function PackFigures({ pack }: { pack: YearEndPack }) {
  const { label, profit } = packProfit(pack);
  const amount = fmtMoney(profit);
  return (
    <>
      {!pack.type && (
        <Card>
          <Body>{NO_TYPE}</Body>
        </Card>
      )}
      <View>
        <Label>{label}</Label>
        <Figure style={[styles.profit, amount.length > 9 && styles.long]}>{amount}</Figure>
        <Body>{packSum(pack)}</Body>
      </View>
      {pack.notes.length > 0 && (
        <Card style={styles.notes}>
          {pack.notes.map((note, i) => (
            <Body key={i}>{note}</Body>
          ))}
        </Card>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  profit: { fontSize: 36, lineHeight: 42, marginVertical: 4 },
  long: { fontSize: 28, lineHeight: 34 },
  notes: { gap: 10 },
});
