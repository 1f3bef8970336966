import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { shown, typeIn, type Typed } from '@/lib/health/medicineInHand';
import {
  areSeveral,
  isGroup,
  milkMatters,
  sheetDiffers,
  treatmentQuestions,
  treatmentSummary,
  type Question,
  type TreatmentAnswers,
} from '@/lib/health/treatment';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { SPECIES } from '@/ui/herd/herdLook';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Label } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { BottlePhoto, Busy, Trouble } from './BottlePhoto';
import { MedicineCard } from './MedicineCard';
import { NotForMilk } from './NotForMilk';
import { TreatedAnimals, type Stock } from './TreatedAnimals';
import type { LookUp } from './useLookUp';

type Props = Form<TreatmentAnswers> & Stock & LookUp & { isDairy: boolean };

/** The questions about a medicine that was given. */
export const treatmentSteps = (props: Props): WizardStep[] =>
  treatmentQuestions(props.answers, props.isDairy).map((question) => ({
    ...question,
    body: BODIES[question.key](props),
  }));

const MILK_UNITS = [
  { key: 'hours', label: 'Hours' },
  { key: 'days', label: 'Days' },
] as const;

/** A box of the medicine, which may have been filled in by what was read. */
const box = ({ answers, change }: Props, name: Typed) => ({
  value: shown(answers.medicine)[name],
  onChangeText: (text: string) => change((now) => typeIn(now, name, text)),
});

const BODIES: Record<Question['key'], (props: Props) => WizardStep['body']> = {
  species: ({ answers: { medicine }, answer, lookUp }) => {
    const choose = (species: AnimalSpecies) => {
      if (species === medicine.species) return;
      answer((now) => ({ medicine: { ...now.medicine, species }, animals: [], byNumber: species === 'sheep' }));
      void lookUp({ ...medicine, species });
    };
    return <Choice options={SPECIES} value={medicine.species} onChange={choose} />;
  },

  which: (props) =>
    isGroup(props.answers) ? <TreatedAnimals {...props} /> : (next) => <TreatedAnimals {...props} next={next} />,

  product: (props) => {
    const { answers, typed, isDairy, change, lookUp } = props;
    const { medicine } = answers;
    const isSheep = medicine.species === 'sheep';
    const byNumber = isGroup(answers);
    return (
      <>
        <BottlePhoto {...props} medicine={medicine} />
        <Field
          label="Product"
          placeholder={isSheep ? 'Zolvix' : 'Fasinex'}
          value={medicine.product}
          onChangeText={(product) => change((now) => ({ ...now, product }))}
          onBlur={() => void lookUp()}
        />
        <Field label="Batch number" placeholder="B2241" autoCapitalize="characters" {...box(props, 'batch')} />
        <Field
          label={`Quantity used${byNumber ? ', all together' : areSeveral(answers) ? ', each' : ''}`}
          placeholder={byNumber ? '300ml' : isSheep ? '2.5ml each' : '10ml each'}
          {...typed('dose')}
        />
        {/* Under the boxes: it may come while one of them is being typed in. */}
        <MedicineCard medicine={medicine} milkMatters={milkMatters(answers, isDairy)} />
      </>
    );
  },

  withdrawal: (props) => {
    const { answers, isDairy, change, lookUp, reading } = props;
    const { medicine } = answers;
    const { info, error, milkIn } = shown(medicine);
    const milks = milkMatters(answers, isDairy);
    return (
      <>
        <LookUpOnArrival lookUp={lookUp} />
        <Busy medicine={medicine} reading={reading} />
        <Trouble words={info ? null : error} />
        <NotForMilk answers={answers} isDairy={isDairy} />
        <Field label="Meat withdrawal, days" placeholder="28" keyboardType="number-pad" {...box(props, 'meat')} />
        {milks && (
          <>
            <Label style={styles.label}>Milk withdrawal is in</Label>
            <Choice
              options={MILK_UNITS}
              value={milkIn}
              onChange={(unit) => change((now) => typeIn(now, 'milkIn', unit))}
            />
            <Field
              label={`Milk withdrawal, ${milkIn}`}
              placeholder={milkIn === 'hours' ? '84' : '4'}
              keyboardType="decimal-pad"
              {...box(props, 'milk')}
            />
          </>
        )}
        <Trouble words={sheetDiffers(answers, isDairy)} />
      </>
    );
  },

  again: (props) => (
    <Field label="Lasts for, weeks (optional)" placeholder="8" keyboardType="decimal-pad" {...box(props, 'weeks')} />
  ),

  who: (props) => (
    <>
      <Field label="Who gave it" placeholder="Tom" autoCapitalize="words" {...props.typed('giver')} />
      <Field
        label="Why"
        placeholder={props.answers.medicine.species === 'sheep' ? 'Worms' : 'Fluke'}
        {...box(props, 'reason')}
      />
      <DateField past label="Date treated" {...props.picked('date')} />
    </>
  ),

  check: ({ answers, isDairy }) => (
    <>
      <NotForMilk answers={answers} isDairy={isDairy} />
      <Trouble words={sheetDiffers(answers, isDairy)} />
      <Summary rows={treatmentSummary(answers, isDairy)} />
    </>
  ),
};

/** Asks once, as the step is entered. */
function LookUpOnArrival({ lookUp }: Pick<LookUp, 'lookUp'>) {
  const arrive = useEffectEvent(() => void lookUp());
  useEffect(() => arrive(), []);
  return null;
}

const styles = StyleSheet.create({
  label: { marginBottom: 8 },
});
