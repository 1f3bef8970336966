import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { lastThree, unwise, type FieldCrops } from '@/lib/land/crops/cropPlan';
import { COMMON_CROPS } from '@/lib/land/crops/crops';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { named } from '@/ui/kit/named';
import { Sheet } from '@/ui/kit/Sheet';
import { Body, Label } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { colors } from '@/ui/theme';

type Props = {
  crops: FieldCrops;
  year: number;
  /** Plans the crop; without one nothing is decided. */
  onPick: (crop: string | null) => Promise<unknown>;
  onClose: () => void;
};

/** Chooses what goes into a field. */
export function PlanSheet({ crops, year, onPick, onClose }: Props) {
  const [other, setOther] = useState('');
  const pick = usePress(onPick);
  const doubtful = unwise(crops, year);
  return (
    <Sheet open scrolls title={`${crops.field.name} · harvest ${year}`} onClose={onClose}>
      <Body style={styles.before}>Before: {lastThree(crops)}</Body>
      <Label>Crop</Label>
      <Chips
        options={COMMON_CROPS.map(named)}
        value={COMMON_CROPS.find((crop) => crop === crops.entry?.crop)}
        onChange={pick}
      />
      {doubtful.length > 0 && (
        <Card style={styles.doubts}>
          <Label>Think twice about</Label>
          {doubtful.map((line) => (
            <Body key={line}>{line}</Body>
          ))}
        </Card>
      )}
      <Field
        label="Something else"
        placeholder="Crop name"
        autoCapitalize="sentences"
        value={other}
        onChangeText={setOther}
      />
      <BigButton title="Use that" variant="ghost" disabled={!other.trim()} onPress={() => onPick(other)} />
      <BigButton title="Not decided yet" variant="ghost" onPress={() => onPick(null)} style={styles.button} />
      <BigButton title="Done" onPress={onClose} style={styles.button} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  before: { marginBottom: 16 },
  doubts: { gap: 6, marginBottom: 18, backgroundColor: colors.waitTint },
  button: { marginTop: 10 },
});
