import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { spacedTag } from '@/lib/base/tags';
import { aboutMother, motherPicks } from '@/lib/herd/breeding/birth';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { Control } from '@/ui/kit/Control';
import { Row } from '@/ui/kit/Row';
import { Body, Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { typed: string; mothers: readonly AnimalRecord[]; onPick: (tag: string) => unknown };

/** The cows on the farm that the typed part of a tag may mean. */
export function MotherPicks({ typed, mothers, onPick }: Props) {
  const { cows, line } = motherPicks(typed, mothers);
  const today = todayIso();
  return (
    <View style={styles.picks}>
      {line && <Body>{line}</Body>}
      {cows.map((cow) => {
        const tag = spacedTag(cow.tag);
        return (
          <Control key={cow.id} label={`Mother ${tag}`} onPress={() => onPick(tag)}>
            <Row card title={<Mono style={styles.tag}>{tag}</Mono>} sub={aboutMother(cow, today)} />
          </Control>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  picks: { gap: 8, marginBottom: 14 },
  tag: { fontWeight: '700', fontSize: 18, color: colors.ink },
});
