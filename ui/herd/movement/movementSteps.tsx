import { useEffect, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Words } from '@/lib/device/dialogs';
import { movementQuestions, takeFromBox, type MovementAnswers, type Question } from '@/lib/herd/movement/movement';
import { inDoubt, livingOnes, withRead } from '@/lib/herd/movement/movementArrivals';
import { movementSummary, standstillWarning, tbWarnings, withdrawalWarning } from '@/lib/herd/movement/movementWords';
import { onOffer, shortWarning, type SheepHere } from '@/lib/herd/movement/sheepMovement';
import { listTbTests } from '@/lib/store/health/tb';
import { withdrawalsOn } from '@/lib/store/health/withdrawals';
import type { AnimalRecord, DoubtfulAnimal } from '@/lib/store/herd/animals';
import type { Standstill } from '@/lib/store/herd/deadlines';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import { AnimalPicker } from '@/ui/herd/AnimalPicker';
import { BreedPicker } from '@/ui/herd/BreedPicker';
import { SPECIES } from '@/ui/herd/herdLook';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { named } from '@/ui/kit/named';
import { Settling } from '@/ui/kit/Settling';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Body, Label } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';
import { useRecords, type Records } from '@/ui/useRecords';
import { ArrivalKinds, ArrivalList } from './Arrivals';
import { ArrivalsInDoubt } from './ArrivalsInDoubt';
import type { OthersHeard } from './useOthersHeard';

type Props = Form<MovementAnswers> & {
  /** Those that can go. */
  cattle: Records<readonly AnimalRecord[]>;
  sheep: Records<SheepHere>;
  standstill?: Standstill | null;
  farmAssured: boolean;
  /** Those that can't just come on. */
  doubtful?: readonly DoubtfulAnimal[];
  others: OthersHeard;
};

const DIRECTIONS = [
  { key: 'off', label: 'Off the holding' },
  { key: 'on', label: 'Onto the holding' },
] as const;

/** The questions about a movement. */
export const movementSteps = (props: Props): WizardStep[] =>
  movementQuestions(props.answers, props.farmAssured, props.sheep.data).map((question) => ({
    ...question,
    ...(/coming|kinds/.test(question.key) && inDoubt(props.answers.coming, props.doubtful).length > 0 && HELD),
    body: BODIES[question.key](props),
    onNext: question.key === 'coming' ? () => props.answer(takeFromBox) : undefined,
  }));

const HELD = { ready: false, missing: 'Say first what became of the one above.' };

const BODIES: Record<Question['key'], (props: Props) => WizardStep['body']> = {
  species: ({ picked }) => <Choice options={SPECIES} {...picked('species')} />,

  direction: ({ answers, answer }) => (
    <Choice
      options={DIRECTIONS}
      value={answers.direction}
      // Else what was picked to leave would be recorded as arriving.
      onChange={(direction) => direction !== answers.direction && answer({ direction, going: [], tagged: [] })}
    />
  ),

  where: ({ answers, picked, typed, standstill }) => (
    <>
      <Field
        label={answers.direction === 'off' ? 'Where to' : 'Where from'}
        placeholder="Askerdale Mart"
        {...typed('place')}
      />
      <DateField label="Date" {...picked('date')} />
      <Warning words={standstillWarning(answers, standstill)} />
    </>
  ),

  sheep: ({ picked, typed }) => (
    <>
      <Chips options={FLOCK_GROUPS.map(named)} {...picked('group')} />
      <Field label="How many" placeholder="40" keyboardType="number-pad" {...typed('heads')} />
      <Label>Breed</Label>
      <BreedPicker species="sheep" {...picked('breed')} />
    </>
  ),

  tagged: ({ answers, answer, sheep }) => {
    const animals = sheep.data ? onOffer(answers, sheep.data) : NONE;
    return (next) => (
      <AnimalPicker
        optional
        records={sheep}
        animals={animals}
        chosen={new Set(answers.tagged.map(({ id }) => id))}
        onChange={(ids) => answer({ tagged: animals.filter(({ id }) => ids.has(id)) })}
        passports={false}
        action={next}
      />
    );
  },

  going: ({ answers, answer, cattle }) => {
    const animals = cattle.data ?? NONE;
    return (next) => (
      <AnimalPicker
        records={cattle}
        animals={animals}
        chosen={new Set(answers.going.map(({ id }) => id))}
        onChange={(ids) => answer({ going: animals.filter(({ id }) => ids.has(id)) })}
        action={next}
      />
    );
  },

  coming: (props) => {
    const { answers, answer, doubtful } = props;
    const living = livingOnes(answers.coming, doubtful);
    return (next) => (
      <>
        <ArrivalsInDoubt {...props} />
        <ArrivalList coming={living} answer={answer} />
        <AnimalPicker
          coming={new Set(living.map(({ tag }) => tag))}
          inBox={answers.inBox}
          onInBox={(inBox) => answer({ inBox })}
          animals={NONE}
          chosen={NOBODY}
          onChange={() => {}}
          onNotOnFarm={(tags, details) => answer(({ coming }) => ({ coming: withRead(coming, tags, details) }))}
          bulk={false}
          action={next}
        />
      </>
    );
  },

  kinds: (props) => (
    <>
      <ArrivalsInDoubt {...props} />
      <ArrivalKinds {...props} />
    </>
  ),

  price: ({ typed }) => (
    <Field label="Price per head, £ (optional)" placeholder="1150" keyboardType="decimal-pad" {...typed('price')} />
  ),

  check: (props) => (next) => <Check {...props} save={next} />,
};

const NONE: readonly AnimalRecord[] = [];
const NOBODY: ReadonlySet<string> = new Set();

type Save = {
  /** The wizard's button: it comes once all that there is to warn of is shown. */
  save: ReactNode;
};

function Check({ answers, sheep, others, save }: Pick<Props, 'answers' | 'sheep' | 'others'> & Save) {
  const { heard, wait } = others;
  const leaves = answers.direction === 'off';
  useEffect(() => {
    if (leaves) wait();
  }, [leaves, wait]);
  return (
    <>
      <Summary rows={movementSummary(answers)} />
      <Warning words={sheep.data ? shortWarning(answers, sheep.data) : null} />
      {heard || !leaves ? <Health answers={answers} save={save} /> : <Waiting />}
    </>
  );
}

/** What the tests and the medicines say against it. */
function Health({ answers, save }: Pick<Props, 'answers'> & Save) {
  const tests = useRecords(listTbTests);
  const withdrawals = useRecords(withdrawalsOn, answers.date);
  const isRead = [tests, withdrawals].every(({ loaded, failed }) => loaded || failed);
  const warnings = [
    ...(tests.data ? tbWarnings(answers, tests.data) : []),
    ...(withdrawals.data ? [withdrawalWarning(answers, withdrawals.data)] : []),
  ];
  return (
    <Settling moved={isRead}>
      {warnings.map((words, i) => (
        <Warning key={i} words={words} />
      ))}
      {isRead ? <View style={styles.save}>{save}</View> : <Waiting />}
    </Settling>
  );
}

const Waiting = () => <BigButton disabled title="Getting the latest records…" variant="ghost" style={styles.save} />;

const Warning = ({ words }: { words: Words | null }) =>
  words && (
    <Card style={styles.warning}>
      <Body style={styles.title}>{words[0]}</Body>
      <Body>{words[1]}</Body>
    </Card>
  );

const styles = StyleSheet.create({
  warning: { gap: 6, marginTop: 14, borderColor: colors.twine },
  title: { fontWeight: '700', color: colors.twine },
  save: { marginTop: 14 },
});
