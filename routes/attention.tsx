import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { levelOf, SECTIONS, type Level } from '@/lib/today/rows';
import { Coming } from '@/ui/kit/Coming';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { LevelSection } from '@/ui/today/LevelSection';
import { RecordsFault } from '@/ui/today/RecordsFault';
import { useAttention } from '@/ui/today/useAttention';

export default function NeedsYou() {
  const { rows, loaded, incomplete, coming } = useAttention({ readOnly: true });
  const [folded, setFolded] = useState<readonly Level[]>([]);
  const fold = (level: Level) =>
    setFolded((was) => (was.includes(level) ? was.filter((other) => other !== level) : [...was, level]));

  return (
    <Screen>
      {loaded && (
        <View style={styles.sections}>
          {coming && <Coming when={coming} />}
          {SECTIONS.map(({ level, title }) => {
            const here = rows.filter((row) => levelOf(row) === level);
            if (!here.length) return null;
            const isFolded = folded.includes(level);
            return (
              <LevelSection
                key={level}
                level={level}
                title={title}
                rows={here}
                folded={isFolded}
                onFold={() => fold(level)}
              />
            );
          })}
          {incomplete && <RecordsFault />}
          {!rows.length && !incomplete && !coming && (
            <Body style={styles.clear}>Nothing needs you today. Deadlines and withdrawals are being watched.</Body>
          )}
        </View>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({
  sections: { gap: 14 },
  clear: { color: colors.flint },
});
