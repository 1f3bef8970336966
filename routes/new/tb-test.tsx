import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { todayHere } from '@/lib/base/days';
import { fmtDate, toIsoDay } from '@/lib/base/format';
import { tell } from '@/lib/device/dialogs';
import { whyAllStay } from '@/lib/herd/overview/healthLists';
import {
  addTbTest,
  heldBeside,
  listTbTests,
  TB_WINDOW_DAYS,
  type TbResult,
  type TbTestKind,
} from '@/lib/store/health/tb';
import { cattleHere } from '@/lib/store/herd/animals';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { NoRows } from '@/ui/kit/NoRows';
import { Screen } from '@/ui/kit/Screen';
import { Hint, Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { CattleTicks } from '@/ui/records/CattleTicks';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

const KINDS = [
  { key: 'herd', label: 'The whole herd' },
  { key: 'some', label: 'Some of them' },
] as const;

const RESULTS = [
  { key: 'clear', label: 'All clear' },
  { key: 'reactors', label: 'Reactors' },
  { key: 'inconclusive', label: 'Inconclusive' },
] as const;

type Answers = {
  /** DD/MM/YYYY */
  day: string;
  kind: TbTestKind;
  /** Kept while the whole herd is chosen, in case that was a slip. */
  ticked: ReadonlySet<string>;
  find: string;
  result: TbResult;
  note: string;
};

/** Records a TB skin test of the herd, or of some of it. */
export default function TbTest() {
  const cattle = useRecords(cattleHere);
  const { data: tests = [] } = useRecords(listTbTests);
  const { answers, picked, typed } = useAnswers<Answers>(() => ({
    day: fmtDate(todayHere()),
    kind: 'herd',
    ticked: new Set(),
    find: '',
    result: 'clear',
    note: '',
  }));
  const { kind, ticked, result } = answers;
  const { tbOffice } = usePack().livestock;
  const testedOn = toIsoDay(answers.day);
  const test = testedOn && { testedOn, kind, animalIds: [...ticked], result };
  const held = test ? heldBeside(test, tests, cattle.data ?? [], todayHere()) : null;
  const inDoubt = held?.head ? `, but not the ${held.head} still in doubt` : '';

  const save = async () => {
    if (!testedOn) return tell("That date didn't read", 'Put it in like 29/09/2026.');
    if (kind === 'some' && !ticked.size) return tell('Which ones?', 'Tick the cattle that were tested.');
    const note = answers.note.trim() || null;
    if (await trySave(() => addTbTest({ testedOn, kind, animalIds: [...ticked], result, note }))) router.back();
  };

  return (
    <Screen>
      <DateField uk past label="Day the vet injected" {...picked('day')} />
      <Label>Which cattle</Label>
      <Chips fill="lime" options={KINDS} {...picked('kind')} />
      {kind === 'some' && (
        <View style={styles.some}>
          {cattle.data?.length ? (
            <CattleTicks
              cattle={cattle.data}
              ticked={ticked}
              onTick={picked('ticked').onChange}
              find={answers.find}
              onFind={picked('find').onChange}
            />
          ) : (
            <NoRows records={cattle}>No cattle on farm yet.</NoRows>
          )}
        </View>
      )}
      <Label>What came back</Label>
      <Chips fill="lime" options={RESULTS} {...picked('result')} />
      <Hint style={styles.means}>
        {result !== 'clear'
          ? `Only a clear test counts for moving cattle off. Your vet and ${tbOffice} will tell you what happens next.`
          : held?.allBy
            ? whyAllStay(held.allBy)
            : `Cattle in this test can move off for ${TB_WINDOW_DAYS} days from the injection${inDoubt}.`}
      </Hint>
      <Field label="Note (optional)" placeholder="Routine herd test, Marches Vets" {...typed('note')} />
      <BigButton title="Save the test" onPress={save} />
    </Screen>
  );
}

const styles = StyleSheet.create({
  some: { marginBottom: 18 },
  means: { marginTop: 0, marginBottom: 18 },
});
