import { useRef } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { editOf, saveEdit } from '@/lib/staff/timesheets';
import { deleteShift, type ShiftRecord } from '@/lib/store/staff/shifts';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Heading } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { useAnswers } from '@/ui/kit/useAnswers';
import { takeOut, trySave } from '@/ui/trySave';

type Props = {
  shift: ShiftRecord;
  /** It reaches below the screen: pressed there, a day would seem to do nothing. */
  onLow: () => void;
  onDone: () => void;
};

/** A day of the timesheet, to change or delete. */
export function EditShift({ shift, onLow, onDone }: Props) {
  const { id, worker, workedOn, hours } = shift;
  const { answers, typed } = useAnswers(() => editOf(shift));
  const ref = useRef<View>(null);
  const { height } = useWindowDimensions();
  const look = () => ref.current?.measureInWindow((_, y, __, tall) => void (y + tall > height && onLow()));
  const save = async () => {
    if (await trySave(() => saveEdit(answers))) onDone();
  };
  const askDelete = async () => {
    if (!(await isSure('Delete this day?', `${worker}, ${hours} hours on ${workedOn}.`, 'Delete'))) return;
    if (await takeOut(() => deleteShift(id))) onDone();
  };
  return (
    <View ref={ref} onLayout={look} style={styles.edit}>
      <Heading style={styles.box}>{worker}</Heading>
      <FieldPair widths={[150, 90]}>
        <TextBox aria-label="Date" placeholder="2026-09-15" style={styles.box} {...typed('workedOn')} />
        <TextBox
          aria-label="Hours"
          placeholder="hours"
          keyboardType="decimal-pad"
          style={styles.box}
          {...typed('hours')}
        />
      </FieldPair>
      <Field label="£ an hour" placeholder="14.50" keyboardType="decimal-pad" {...typed('rate')} />
      <Pair>
        <BigButton half title="Save" onPress={save} />
        <BigButton half variant="ghost" title="Delete" onPress={askDelete} />
        <BigButton half variant="ghost" title="Cancel" onPress={onDone} />
      </Pair>
    </View>
  );
}

const styles = StyleSheet.create({ edit: { padding: 16 }, box: { marginBottom: 12 } });
