import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { setMoveRule, type MoveRuleSet } from '@/lib/store/herd/groupRules';
import { Chip } from '@/ui/kit/Chip';
import { textWide } from '@/ui/kit/FieldPair';
import { Label, Text } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { trySave } from '@/ui/trySave';
import { Block } from './Block';
import type { Settings } from './useSettings';

const MOVES = [
  { rule: 'wean', title: 'Calves → Youngstock', age: 'weanWeeks', unit: 'wks' },
  { rule: 'store', title: 'Youngstock → Stores', age: 'storeMonths', unit: 'mths' },
  { rule: 'heifer', title: 'Heifers → Finishers', age: 'finishAgeFemale', unit: 'mths' },
  { rule: 'steer', title: 'Steers → Finishers', age: 'finishAgeMale', unit: 'mths' },
] as const;

/** At what age cattle move up a group, and whether they do so by themselves. The rules are stored as they are pressed. */
export function MoveTable({ settings, moves }: { settings: Settings; moves: MoveRuleSet }) {
  const { fontScale } = useWindowDimensions();
  return (
    <Block title="Moving cattle up">
      <View style={styles.row}>
        <Label style={styles.group}>Group</Label>
        <Label style={styles.age}>Moves at</Label>
        <Label style={styles.auto}>Auto</Label>
      </View>
      {MOVES.map(({ rule, title, age, unit }) => {
        const isAuto = moves[rule] === 'auto';
        const word = isAuto ? 'Yes' : 'No';
        return (
          <View key={rule} style={styles.row}>
            <View style={[styles.group, textWide(95, fontScale)]}>
              <Text style={styles.title}>{title}</Text>
            </View>
            <View style={styles.age}>
              <TextBox
                aria-label={`${title} at, ${unit}`}
                keyboardType="number-pad"
                maxLength={3}
                {...settings.typed(age)}
                style={styles.box}
              />
              <Text style={styles.unit}>{unit}</Text>
            </View>
            <View style={styles.auto}>
              <Chip
                on
                label={word}
                fill={isAuto ? 'ink' : 'lime'}
                aria-label={`${title}, auto: ${word}`}
                onPress={() => void trySave(() => setMoveRule(rule, isAuto ? 'ask' : 'auto'))}
              />
            </View>
          </View>
        );
      })}
    </Block>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, marginTop: 8 },
  group: { flexGrow: 1, flexShrink: 1 },
  title: { fontWeight: '700', fontSize: 15 },
  age: { flexDirection: 'row', alignItems: 'center', gap: 6, minWidth: 102 },
  box: { width: 58, paddingHorizontal: 8, textAlign: 'center' },
  unit: { fontSize: 15 },
  auto: { minWidth: 62 },
});
