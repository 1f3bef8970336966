import type { ReactNode } from 'react';
import { pack } from '@/lib/base/regions';
import { inputSummary, type InputAnswers } from '@/lib/land/crops/inputForm';
import { INPUT_KINDS, type CropInputKind } from '@/lib/store/land/cropInputs';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { named } from '@/ui/kit/named';
import { OptionCards } from '@/ui/kit/OptionCards';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Hint } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';

const CROPS = [
  'Winter wheat',
  'Winter barley',
  'Spring barley',
  'Oats',
  'Oilseed rape',
  'Beans',
  'Maize',
  'Grass',
] as const;
const UNTREATED = 'Untreated';
const KINDS = INPUT_KINDS.map(({ key, label }) => ({ key, title: label }));
const NAMES = { seed: 'Cawdor C2', fertiliser: 'Greenacre 27N', spray: 'As on the can' };
const AMOUNTS = { seed: '2 t', fertiliser: '12 t', spray: '2 x 10 L' };

type Props = Form<InputAnswers> & {
  isNew: boolean;
  /** Read off a bill or receipt, and not yet confirmed. */
  fromBill: boolean;
  /** Stands under what is checked. */
  under?: ReactNode;
};

/** The questions about a seed, fertiliser or spray that was bought. */
export function inputSteps(props: Props): WizardStep[] {
  const { answers, picked, typed, isNew, fromBill, under } = props;
  const { kind } = answers;
  return [
    {
      key: 'kind',
      title: 'What did you buy?',
      ready: kind !== '',
      missing: 'Pick one.',
      body: <OptionCards options={KINDS} value={kind || null} onChange={picked('kind').onChange} />,
    },
    {
      key: 'name',
      title: `What’s the ${INPUT_KINDS.find(({ key }) => key === kind)?.one ?? 'it'} called?`,
      hint: 'As it’s written on the bill or the bag.',
      ready: answers.product.trim() !== '',
      missing: 'Put its name in.',
      body: <Field label="Name" placeholder={NAMES[kind || 'spray']} autoFocus={isNew} {...typed('product')} />,
    },
    ...(kind ? [{ key: kind, ...details(kind, props) }] : []),
    {
      key: 'amount',
      title: 'How much, and who from?',
      body: (
        <>
          <Field label="How much" placeholder={AMOUNTS[kind || 'fertiliser']} {...typed('quantity')} />
          <Field label="Supplier" placeholder="Severn Agronomy" autoCapitalize="words" {...typed('supplier')} />
          <DateField past label="Date bought" {...picked('purchasedAt')} />
        </>
      ),
    },
    {
      key: 'check',
      title: fromBill ? 'Check it off the bill' : 'Check and save',
      body: (
        <>
          <Summary rows={inputSummary(answers)} />
          <Hint>
            Anything “Not said” prints as an amber dash on the record, so you can see it before an assessor does.
          </Hint>
          {under}
        </>
      ),
    },
  ];
}

function details(kind: CropInputKind, { answers, answer, typed }: Props): Omit<WizardStep, 'key'> {
  const { crop, treatment } = answers;
  const { name: scheme } = pack().livestock.assurance;
  const batch = (
    <Field label="Batch, if it has one" placeholder="Optional" autoCapitalize="characters" {...typed('batch')} />
  );
  if (kind === 'fertiliser')
    return {
      title: 'What’s its analysis?',
      hint: `The N-P-K on the bag or the bill, like 34.5-0-0 or 22-4-14. ${scheme} asks for it on every fertiliser bought.`,
      body: (
        <>
          <Field label="N-P-K" placeholder="34.5-0-0" {...typed('analysis')} />
          {batch}
        </>
      ),
    };
  if (kind === 'spray')
    return {
      title: 'What’s its MAPP number?',
      hint: 'It’s on the can’s label, usually “MAPP” and five digits. It’s how an assessor checks it’s approved.',
      body: (
        <>
          <Field label="MAPP number" placeholder="12345" keyboardType="number-pad" {...typed('mapp')} />
          <Field label="Active ingredient, if you want it" placeholder="As on the label" {...typed('actives')} />
          {batch}
        </>
      ),
    };
  return {
    title: 'Which crop and variety?',
    hint: `The lot or certificate number is on the bag’s label. ${scheme} asks for it, and for any seed dressing.`,
    body: (
      <>
        <Chips
          options={CROPS.map(named)}
          value={CROPS.find((name) => name === crop)}
          onChange={(name) => answer({ crop: name === crop ? '' : name })}
        />
        <Field label="Or another crop" placeholder="Winter wheat" autoCapitalize="sentences" {...typed('crop')} />
        <Field label="Variety" placeholder="Cawdor" autoCapitalize="words" {...typed('variety')} />
        <Field
          label="Certificate or lot number"
          placeholder="GB 2026 123456"
          autoCapitalize="characters"
          {...typed('batch')}
        />
        <Chips
          options={[named(UNTREATED)]}
          value={treatment === UNTREATED ? UNTREATED : null}
          onChange={() => answer({ treatment: treatment === UNTREATED ? '' : UNTREATED })}
        />
        <Field label="Seed dressing, if it has one" placeholder="As on the label" {...typed('treatment')} />
      </>
    ),
  };
}
