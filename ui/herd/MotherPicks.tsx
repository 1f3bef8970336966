import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { spacedTag } from '@/lib/base/tags';
import { aboutMother, motherPicks } from '@/lib/herd/birth';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { Control } from '@/ui/kit/Control';
import { Body, Mono, Text } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';

type Props = { typed: string; mothers: readonly AnimalRecord[]; onPick: (tag: string) => void };

/** The cows on the farm that the typed part of a tag may mean. */
export function MotherPicks({ typed, mothers, onPick }: Props) {
  const { cows, line } = motherPicks(typed, mothers);
  const today = todayIso();
  return (
    <View style={styles.picks}>
      {line && <Body>{line}</Body>}
      {cows.map((cow) => {
        const tag = spacedTag(cow.tag);
        const about = aboutMother(cow, today);
        return (
          <Control key={cow.id} label={`Mother ${tag}`} onPress={() => onPick(tag)} style={styles.pick}>
            <Mono style={styles.tag}>{tag}</Mono>
            {about ? <Text style={styles.about}>{about}</Text> : null}
          </Control>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  picks: { gap: 8, marginBottom: 14 },
  pick: {
    minHeight: touch.min,
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 8,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
  tag: { fontWeight: '700', fontSize: 18, color: colors.ink },
  about: { marginTop: 2, fontSize: 13.5, color: colors.inkSoft },
});
