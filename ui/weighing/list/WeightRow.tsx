import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtDate } from '@/lib/base/format';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { animalLabel } from '@/lib/store/herd/animals';
import { fmtDlwg, type WeightRow as Weighed } from '@/lib/store/herd/weighings';
import { openAnimal } from '@/ui/herd/herdLook';
import { Row } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { Small, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** An animal's latest weight, and what it gained a day since the one before. */
export const WeightRow = memo(function WeightRow({ weighed }: { weighed: Weighed }) {
  const { animal, weighings, latest, lastDlwg, overallDlwg } = weighed;
  const times = weighings.length > 1 && `${weighings.length}\u00a0weighings`;
  return (
    <Row
      card
      title={<TagNo tag={animalLabel(animal)} />}
      sub={[...aboutUntagged(animal), `${latest.kg}kg`, fmtDate(latest.date), times].filter(Boolean).join(' · ')}
      value={
        <View style={styles.gains}>
          <Text style={[styles.gain, lastDlwg === null ? styles.none : lastDlwg < 0 && styles.lost]}>
            {fmtDlwg(lastDlwg)}
          </Text>
          {overallDlwg !== null && weighings.length > 2 && <Small>{`${fmtDlwg(overallDlwg)} overall`}</Small>}
        </View>
      }
      onPress={() => openAnimal(animal.id)}
    />
  );
});

const styles = StyleSheet.create({
  gains: { alignItems: 'flex-end' },
  gain: { fontWeight: '800', fontSize: 15.5, color: colors.go },
  none: { color: colors.flint },
  lost: { color: colors.twine },
});
