import { untilDay } from '@/lib/base/untilDay';
import {
  allGo,
  ewesFrom,
  isGroupSaid,
  freeGroupName,
  scanOf,
  SHEEP_EVENTS,
  sheepSummary,
  someGo,
  staying,
  type BreedingAnswers,
  type BreedingStock,
} from '@/lib/herd/breeding/breedingForm';
import { BreedPicker } from '@/ui/herd/BreedPicker';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { OptionCards } from '@/ui/kit/OptionCards';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Body } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';

type Props = Form<BreedingAnswers> & { stock: BreedingStock };

/** The questions about rams that go in or come out, and about a flock's scan. */
export function sheepBreedingSteps(props: Props): WizardStep[] {
  const { answers, picked, stock } = props;
  const { sheepEvent, date } = answers;
  return [
    {
      key: 'what',
      title: 'What happened?',
      body: <OptionCards options={SHEEP_EVENTS} {...picked('sheepEvent')} />,
    },
    ...(sheepEvent === 'tup_in' ? [ewesStep(props), goingStep(props), ramsStep(props)] : [groupStep(props)]),
    ...(sheepEvent === 'flock_scan' ? [countsStep(props)] : []),
    {
      key: 'date',
      title: 'When?',
      ...untilDay(date),
      body: <DateField label="Date" {...picked('date')} />,
    },
    { key: 'check', title: 'Check and save', body: <Summary rows={sheepSummary(answers, stock)} /> },
  ];
}

const withHead = (name: string, head: number | null) => ({
  key: name,
  label: head === null ? name : `${name} · ${head}`,
});

const ewesStep = ({ answers: { from, group }, answer, typed, stock: { ewes } }: Props): WizardStep => ({
  key: 'ewes',
  title: 'Which ewes?',
  ready: !!(from || group.trim()),
  missing: 'Pick the group the ewes are in.',
  body: ewes.length ? (
    <Chips
      options={ewes.map(({ label, count }) => withHead(label, count))}
      value={from}
      onChange={(label) =>
        answer({ from: label, group: label, head: String(ewes.find((one) => one.label === label)?.count ?? '') })
      }
    />
  ) : (
    <Field label="Group" placeholder="Ewes" {...typed('group')} />
  ),
});

function goingStep({ answers, answer, typed, stock }: Props): WizardStep {
  const ewes = ewesFrom(answers, stock);
  const stay = staying(answers, stock);
  const isAll = !!ewes && answers.head === String(ewes.count);
  return {
    key: 'going',
    title: 'How many are going to the ram?',
    hint: ewes
      ? `All ${ewes.count}, or just some. Only some? Give them a name, like Group A, so you can follow them through to lambing.`
      : null,
    ready: isGroupSaid(answers, stock),
    missing: ewes ? `Between 1 and ${ewes.count}, and a name for them.` : 'Give them a name.',
    body: (
      <>
        {ewes && (
          <Chips
            options={[
              { key: 'all', label: `All ${ewes.count}` },
              { key: 'some', label: 'Just some' },
            ]}
            value={isAll ? 'all' : 'some'}
            onChange={(key) => answer(key === 'all' ? allGo(ewes, answers) : someGo(ewes, answers, stock))}
          />
        )}
        {ewes && !isAll && (
          <Field
            autoFocus
            label={`How many of the ${ewes.count}`}
            placeholder="30"
            keyboardType="number-pad"
            {...typed('head')}
          />
        )}
        <Field
          label="Call them"
          placeholder={stay ? freeGroupName(stock.tupping) : (ewes?.label ?? 'Ewes')}
          {...typed('group')}
        />
        {ewes && stay > 0 && (
          <Body>{`The other ${stay} stay as ${ewes.label}. Do another lot when their rams go in.`}</Body>
        )}
      </>
    ),
  };
}

function groupStep({ answers: { group }, answer, typed, stock: { ewes, tupping } }: Props): WizardStep {
  const withRams = tupping.filter(({ ramsIn }) => ramsIn);
  const others = ewes.filter(({ label }) => !withRams.some((one) => one.group === label));
  const choose = (name: string) => answer({ group: name });
  return {
    key: 'group',
    title: 'Which lot?',
    ready: !!group.trim(),
    missing: 'Pick which ewes, like Group A.',
    body: (
      <>
        {withRams.length > 0 && (
          <Chips options={withRams.map((one) => withHead(one.group, one.head))} value={group} onChange={choose} />
        )}
        {others.length > 0 && (
          <Chips options={others.map((one) => withHead(one.label, one.count))} value={group} onChange={choose} />
        )}
        <Field label="Or type it" placeholder="Group A" {...typed('group')} />
      </>
    ),
  };
}

const ramsStep = ({ picked, typed }: Props): WizardStep => ({
  key: 'sire',
  title: "The rams' breed?",
  hint: 'Optional.',
  body: (
    <>
      <BreedPicker species="sheep" {...picked('sire')} />
      <Field label="Or the rams' names (optional)" placeholder="Texel tups" {...typed('sireName')} />
    </>
  ),
});

const COUNTS = [
  ['empty', 'Empty (barren)'],
  ['singles', 'Singles'],
  ['twins', 'Twins'],
  ['triplets', 'Triplets or more'],
] as const;

const countsStep = ({ answers, typed }: Props): WizardStep => ({
  key: 'counts',
  title: 'What did they scan?',
  hint: 'Off the scanner’s sheet. 0 for none.',
  ready: scanOf(answers).isSaid,
  missing: 'Put in the numbers — whole numbers, 0 for none.',
  body: COUNTS.map(([name, label]) => (
    <Field key={name} label={label} placeholder="0" keyboardType="number-pad" {...typed(name)} />
  )),
});
