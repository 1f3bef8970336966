import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { animalLabel, animalsHere } from '@/lib/store/herd/animals';
import { recordNote, type NewNote } from '@/lib/store/herd/events';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { boxLook, ListBox } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { TagNo } from '@/ui/kit/TagNo';
import { Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

/** Puts down a line about an animal, or about the farm. */
export default function Note() {
  const animals = useRecords(animalsHere);
  const { answers, answer, picked, typed } = useAnswers<NewNote>(() => ({
    text: '',
    animalId: null,
    date: todayHere(),
  }));

  const save = async () => {
    const text = answers.text.trim();
    if (!text) return tell('One thing needed', 'Say what happened — a line is plenty.');
    if (await trySave(() => recordNote({ ...answers, text }))) router.back();
  };

  return (
    <Screen>
      <Field
        multiline
        label="The note (tip: use the mic on your keyboard)"
        placeholder="Lame on the front left, kept her in for a look tomorrow"
        {...typed('text')}
      />
      <Label style={styles.label}>About an animal? (optional)</Label>
      <View style={[styles.animals, animals.coming && styles.room]}>
        <ListBox records={animals} empty="No animals on farm yet.">
          {(animal) => {
            const on = animal.id === answers.animalId;
            return (
              <Row
                title={<TagNo tag={animalLabel(animal)} picked={on} />}
                sub={aboutUntagged(animal).join(' · ')}
                picked={on}
                onPress={() => answer({ animalId: on ? null : animal.id })}
              />
            );
          }}
        </ListBox>
      </View>
      {/* The animals take their room first: they would push what is there already from under the finger. */}
      {(animals.loaded || animals.failed) && (
        <>
          <DateField label="Date" {...picked('date')} />
          <BigButton title="Save — done" onPress={save} />
        </>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({
  label: { marginBottom: 8 },
  animals: { marginBottom: 18 },
  room: { minHeight: boxLook.maxHeight },
});
