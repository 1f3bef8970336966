import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { unsaidCrop } from '@/lib/land/crops/cropNow';
import { saveRecord } from '@/lib/land/field/fieldRecords';
import {
  NEW_RECORD,
  RECORD_KINDS,
  whatRecordLacks,
  type RecordAnswers,
  type RecordKind,
} from '@/lib/land/field/recordForm';
import { EVENT_LABEL, type FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { Heading } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';
import { RecordBoxes } from './RecordBoxes';

type Props = {
  field: FieldRecord;
  events: readonly FieldEvent[];
  form: Form<RecordAnswers>;
  /** The kind of record that is being put down. */
  kind: RecordKind | null;
  onKind: (kind: RecordKind | null) => void;
  /** Gets what the record changed on the field. */
  onSaved: (follows: Partial<FieldRecord>) => void;
};

/** Puts down what was done on a field. What was typed stays until it's saved, also for a record of another kind. */
export function AddRecord({ field, events, form, kind, onKind, onSaved }: Props) {
  const { answers, answer } = form;
  if (!kind) return <ChipRow label="Add a record" options={KINDS} onPress={onKind} />;

  const day = answers.day ?? todayHere();
  const unsaid = unsaidCrop(kind, field, events, day);
  const save = async () => {
    // What stands in grey in the crop's box looks as if it were filled in.
    const said = answers.crop.trim() ? answers : { ...answers, crop: unsaid };
    const lack = whatRecordLacks(kind, said);
    if (lack) return tell(...lack);
    const saved = await trySave(() => saveRecord(field.id, kind, said, day));
    if (!saved) return;
    onSaved(saved.result);
    answer(NEW_RECORD);
    onKind(null);
  };
  return (
    <Card>
      <Heading style={{ marginBottom: 14 }}>{EVENT_LABEL[kind]}</Heading>
      <RecordBoxes {...form} kind={kind} day={day} unsaidCrop={unsaid} />
      <Pair>
        <BigButton half variant="ghost" title="Cancel" onPress={() => onKind(null)} />
        <BigButton half title="Save" onPress={save} />
      </Pair>
    </Card>
  );
}

const KINDS = RECORD_KINDS.map((key) => ({ key, label: EVENT_LABEL[key] }));
