import { StyleSheet, View } from 'react-native';
import { averageText, differenceOf, percent, type CropRanking } from '@/lib/land/crops/rankings';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** The fields that a crop was grown in, the best first. */
export const CropRankingCard = ({ ranking }: { ranking: CropRanking }) => (
  <Card style={styles.card}>
    <Heading>{ranking.crop}</Heading>
    <Small>{averageText(ranking)}</Small>
    {ranking.rows.map(({ field, avg }, i) => {
      const difference = differenceOf(avg, ranking);
      return (
        <View key={field.id} style={styles.row}>
          <Body style={styles.place}>{i + 1}</Body>
          <Body numberOfLines={1} style={styles.name}>
            {field.name}
          </Body>
          <View style={styles.figures}>
            <Body style={styles.figure}>{avg.toFixed(1)} t/ha</Body>
            {ranking.rows.length > 1 && (
              <Body style={[styles.difference, difference < -5 && styles.poor]}>{percent(difference)}</Body>
            )}
          </View>
        </View>
      );
    })}
    {ranking.rows.some(({ years }) => years < 2) && (
      <Small>One year's yield says little — it firms up as the years go in.</Small>
    )}
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 4 },
  // What a field yields goes under its name where there is no room beside it.
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 10,
    minHeight: 34,
    alignItems: 'center',
    alignContent: 'center',
  },
  place: { minWidth: 18, color: colors.flint },
  name: { flexGrow: 1, flexShrink: 1, maxWidth: '80%', fontWeight: '700', color: colors.ink },
  figures: { flexDirection: 'row', gap: 10, marginLeft: 'auto' },
  figure: { color: colors.ink },
  difference: { minWidth: 48, textAlign: 'right', color: colors.flint },
  poor: { fontWeight: '700', color: colors.twine },
});
