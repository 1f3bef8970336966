import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { animalLabel, animalsHere } from '@/lib/store/herd/animals';
import { recordNote } from '@/lib/store/herd/events';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { ListBox } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { TagNo } from '@/ui/kit/TagNo';
import { Label } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

/** Puts down a line about an animal, or about the farm. */
export default function Note() {
  const { data: animals } = useRecords(animalsHere);
  const [text, setText] = useState('');
  const [animalId, setAnimalId] = useState<string | null>(null);
  const [date, setDate] = useState(todayIso);

  const save = async () => {
    const line = text.trim();
    if (!line) return tell('One thing needed', 'Say what happened — a line is plenty.');
    if (await trySave(() => recordNote({ animalId, text: line, date }))) router.back();
  };

  return (
    <Screen>
      <Field
        multiline
        label="The note (tip: use the mic on your keyboard)"
        placeholder="Lame on the front left, kept her in for a look tomorrow"
        value={text}
        onChangeText={setText}
      />
      <Label style={styles.label}>About an animal? (optional)</Label>
      {animals && animals.length > 0 && (
        <View style={styles.animals}>
          <ListBox items={animals}>
            {(animal) => {
              const on = animal.id === animalId;
              return (
                <Row
                  title={<TagNo tag={animalLabel(animal)} />}
                  picked={on}
                  onPress={() => setAnimalId(on ? null : animal.id)}
                />
              );
            }}
          </ListBox>
        </View>
      )}
      <DateField label="Date" value={date} onChange={setDate} />
      <BigButton title="Save — done" onPress={save} />
    </Screen>
  );
}

const styles = StyleSheet.create({
  label: { marginBottom: 8 },
  animals: { marginBottom: 18 },
});
