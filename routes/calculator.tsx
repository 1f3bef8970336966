import { StyleSheet } from 'react-native';
import { BASES, doseFor, doseWords, type DoseSum } from '@/lib/health/doseByWeight';
import { Card } from '@/ui/kit/Card';
import { Choice } from '@/ui/kit/Choice';
import { Field } from '@/ui/kit/Field';
import { Live } from '@/ui/kit/Live';
import { Screen } from '@/ui/kit/Screen';
import { Body, Label, Slab, Text } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';

/** Works out one animal's dose from its weight and the rate on the label. */
export default function Calculator() {
  const { answers, picked, typed } = useAnswers<DoseSum>({ weight: '', rate: '', per: '10' });
  const dose = doseFor(answers);
  return (
    <Screen>
      <Body style={styles.about}>
        Off the bottle: the dose rate and what it's per. Then the animal's weight. The right dose, every time —
        under-dosing breeds resistance, over-dosing wastes money.
      </Body>
      <Field label="Animal's weight, kg" placeholder="284" keyboardType="decimal-pad" {...typed('weight')} />
      <Field label="Dose rate from the label, ml" placeholder="1" keyboardType="decimal-pad" {...typed('rate')} />
      <Label style={styles.label}>Per how many kg?</Label>
      <Choice options={PER} {...picked('per')} />
      <Card lifted style={styles.card}>
        <Label>Give</Label>
        <Live>
          <Slab style={styles.dose}>{dose ? doseWords(dose) : '—'}</Slab>
        </Live>
        {!!dose && <Text style={styles.working}>{working(answers)}</Text>}
      </Card>
      <Body>
        Always check the label and your vet's advice — this does the arithmetic, not the prescribing. Record the
        treatment afterwards so the withdrawal is watched.
      </Body>
    </Screen>
  );
}

const PER = BASES.map((key) => ({ key, label: `per ${key}kg` }));

const working = ({ weight, rate, per }: DoseSum) => `${rate}ml per ${per}kg × ${weight}kg`;

const styles = StyleSheet.create({
  about: { marginBottom: 18 },
  label: { marginBottom: 8 },
  card: { gap: 4, marginBottom: 18 },
  dose: { fontSize: 44, lineHeight: 50 },
  working: { fontSize: 15 },
});
