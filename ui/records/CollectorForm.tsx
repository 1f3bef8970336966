import { router } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { collect } from '@/lib/records/fallenStock';
import type { FallenStockEntry } from '@/lib/store/herd/reports';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Hint, Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';
import { DeathPicks } from './DeathPicks';

/** Takes down who collected one of the dead animals that still wait, the latest death first. */
export function CollectorForm({ waiting }: { waiting: readonly FallenStockEntry[] }) {
  const { answers, answer, picked, typed } = useAnswers(() => ({
    reportId: waiting.at(-1)?.reportId ?? null,
    collector: '',
    consignmentNo: '',
    collectedAt: todayHere(),
  }));

  const save = async () => {
    const { reportId } = answers;
    const collector = answers.collector.trim();
    if (!reportId) return tell('Which one?', 'Pick the animal the collector took.');
    if (!collector) return tell('Who took it?', "The collector's name goes on the record.");
    const consignmentNo = answers.consignmentNo.trim() || null;
    const saved = await trySave(() => collect({ ...answers, reportId, collector, consignmentNo }));
    if (!saved) return;
    if (saved.result) return router.back();
    answer({ reportId: null }); // it has left the list, and no other is picked in its place
    await tell('Recorded already', 'Another phone has put down who took that one.');
  };

  return (
    <>
      <Label>Which one did the collector take?</Label>
      <DeathPicks deaths={waiting} value={answers.reportId} onPick={answer} />
      <Field label="Collector" placeholder="Marches Fallen Stock" {...typed('collector')} />
      <Field
        label="Commercial document / consignment no."
        placeholder="CD-88213"
        autoCapitalize="characters"
        autoCorrect={false}
        {...typed('consignmentNo')}
      />
      <DateField past label="Date collected" {...picked('collectedAt')} />
      <BigButton title="Save — into the fallen stock record" onPress={save} />
      <Hint>
        The collector gives you a commercial document in triplicate — they keep the original, you keep a copy for 2
        years. Carcasses must be away within 7 days, and anything over 48 months needs an approved collector inside 24
        hours for BSE sampling.
      </Hint>
    </>
  );
}
