import { StyleSheet } from 'react-native';
import type { Move, MoveAnswers } from '@/lib/land/moveStock';
import { isBuilding } from '@/lib/store/land/fields';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Body, Label } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';

type Props = Pick<Form<MoveAnswers>, 'answer'> & {
  move: Move;
  /** What the move may run into. */
  rules: readonly string[];
  onSave: () => unknown;
};

/** How many go to the chosen place, and when. */
export function MoveForm({ move, rules, answer, onSave }: Props) {
  const { place, keepOut, state, head, day, grass } = move;
  return (
    <>
      {state && <Body>{state}</Body>}
      {[keepOut ?? [], rules].flat().map((rule) => (
        <Card key={rule} style={styles.rule}>
          <Body>{rule}</Body>
        </Card>
      ))}
      <FieldPair>
        {place && (
          <Field
            label="How many"
            keyboardType="number-pad"
            value={head}
            onChangeText={(typed) => answer({ head: typed })}
          />
        )}
        <DateField past label="When" value={day} onChange={(picked) => answer({ day: picked })} />
      </FieldPair>
      {place && !isBuilding(place) && (
        <>
          <Label>How was the grass going in? (optional)</Label>
          <Chips
            options={GRASS}
            value={grass}
            onChange={(found) => answer((was) => ({ grass: was.grass === found ? null : found }))}
          />
        </>
      )}
      <BigButton title={place ? `Move them into ${place.name}` : 'Take them off the map'} onPress={onSave} />
      <BigButton variant="ghost" title="Pick somewhere else" onPress={() => answer({ to: null, grass: null })} />
    </>
  );
}

const GRASS = [
  { key: 'short', label: 'Short' },
  { key: 'right', label: 'About right' },
  { key: 'long', label: 'Long' },
] as const;

const styles = StyleSheet.create({ rule: { padding: 14, backgroundColor: colors.waitTint } });
