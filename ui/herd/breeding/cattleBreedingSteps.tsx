import { pack } from '@/lib/base/regions';
import { untilDay } from '@/lib/base/untilDay';
import {
  CATTLE_EVENTS,
  cattleSummary,
  type BreedingAnswers,
  type BreedingStock,
} from '@/lib/herd/breeding/breedingForm';
import { AnimalPicker } from '@/ui/herd/AnimalPicker';
import { BreedPicker } from '@/ui/herd/BreedPicker';
import { Card } from '@/ui/kit/Card';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { OptionCards } from '@/ui/kit/OptionCards';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Body } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';

const METHODS = [
  { key: 'ai', label: 'AI' },
  { key: 'bull', label: 'The bull' },
] as const;

const RESULTS = [
  { key: 'in_calf', label: 'In calf' },
  { key: 'empty', label: 'Empty' },
] as const;

type Props = Form<BreedingAnswers> & { stock: BreedingStock };

/** The questions about a service, a scan, a heat or a drying off. */
export function cattleBreedingSteps(props: Props): WizardStep[] {
  const { answers, answer, picked, stock } = props;
  const { cattleEvent, result, cows, date } = answers;
  const scanned = cattleEvent === 'scan' && (result === 'empty' ? 'empty' : 'in calf');
  return [
    {
      key: 'what',
      title: 'What happened?',
      body: (
        <OptionCards
          options={CATTLE_EVENTS.filter(({ key }) => key !== 'dry_off' || stock.isDairy)}
          {...picked('cattleEvent')}
        />
      ),
    },
    ...(cattleEvent === 'served' ? serviceSteps(props) : []),
    ...(cattleEvent === 'scan' ? [resultStep(props)] : []),
    {
      key: 'which',
      title: scanned ? `Which cows are ${scanned}?` : 'Which cows?',
      hint: 'Read tags with your wand, or pick them.',
      ready: cows.size > 0,
      missing: 'Pick the cows it was.',
      body: stock.cows.length
        ? (next) => (
            <AnimalPicker
              animals={stock.cows}
              chosen={cows}
              onChange={(chosen) => answer({ cows: chosen })}
              action={next}
            />
          )
        : NO_COWS,
    },
    {
      key: 'date',
      title: 'When?',
      ...untilDay(date),
      body: <DateField label="Date" {...picked('date')} />,
    },
    { key: 'check', title: 'Check and save', body: <Summary rows={cattleSummary(answers, stock)} /> },
  ];
}

const NO_COWS = (
  <Card>
    <Body>No cows or heifers on the farm yet.</Body>
  </Card>
);

function serviceSteps({ answers: { method }, picked, typed }: Props): WizardStep[] {
  const ai = method === 'ai';
  return [
    { key: 'how', title: 'AI or the bull?', body: <Choice options={METHODS} {...picked('method')} /> },
    {
      key: 'sire',
      title: 'Breed of the sire?',
      hint: [ai && 'It’s on the straw.', pack().features.passports && 'It goes on the calf’s passport.']
        .filter(Boolean)
        .join(' '),
      body: (
        <>
          <BreedPicker pureOnly species="cattle" {...picked('sire')} />
          <Field
            label={ai ? "Sire's name, if you know it" : "Sire's name or tag, if you want it"}
            placeholder={ai ? 'Greenhill Major' : 'Bert'}
            {...typed('sireName')}
          />
        </>
      ),
    },
  ];
}

const resultStep = ({ answers: { result }, picked, typed }: Props): WizardStep => ({
  key: 'result',
  title: 'In calf or empty?',
  hint: 'Scanning both? Save the in-calf ones, then do the empty ones.',
  body: (
    <>
      <Choice options={RESULTS} {...picked('result')} />
      {result === 'in_calf' && (
        <>
          <Field
            label="How far in calf, weeks (optional)"
            placeholder="12"
            keyboardType="decimal-pad"
            {...typed('weeks')}
          />
          <Body>If the vet says. It sets the due date when the bull ran with them.</Body>
        </>
      )}
    </>
  ),
});
