import { router, useLocalSearchParams } from 'expo-router';
import { useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { giveWay } from '@/lib/land/field/fieldForm';
import { readField } from '@/lib/land/field/fieldPage';
import { isBegun, NEW_RECORD, type RecordKind } from '@/lib/land/field/recordForm';
import { deleteField } from '@/lib/store/land/fields';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { HeaderTitle } from '@/ui/kit/HeaderTitle';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useSettling } from '@/ui/kit/useSettling';
import { AddRecord } from '@/ui/land/field/AddRecord';
import { FieldDetails } from '@/ui/land/field/FieldDetails';
import { RecordList, Yields } from '@/ui/land/field/FieldHistory';
import { FieldOverview } from '@/ui/land/field/FieldOverview';
import { SaveBar } from '@/ui/land/field/SaveBar';
import { useFieldEdits } from '@/ui/land/field/useFieldEdits';
import { NoPlace } from '@/ui/land/NoPlace';
import { trySave } from '@/ui/trySave';
import { useRecords, type Records } from '@/ui/useRecords';

type Shown = NonNullable<Awaited<ReturnType<typeof readField>>>;
type Props = Shown & Pick<Records<Shown>, 'coming' | 'reload'>;

/** All about one field: where it lies, what the farmer says of it, and what was done there. */
export default function FieldScreen() {
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  const records = useRecords(readField, id);
  const { data, coming, reload } = records;
  if (data) return <FieldPage key={id} {...data} coming={coming} reload={reload} />;
  return <NoPlace what="field" records={records} />;
}

function FieldPage({ field: stored, state, events, coming, reload }: Props) {
  const [kind, setKind] = useState<RecordKind | null>(null);
  const record = useAnswers(NEW_RECORD);
  const form = useFieldEdits(stored, reload, kind !== null && isBegun(record.answers));
  const { field, hazards, edited, saves, edit, save, leave } = form;
  const settling = useSettling([saves, kind, hazards.length].join());
  const remove = async () => {
    if (!(await isSure(`Delete ${field.name}?`, STAYS, 'Delete'))) return;
    if (await trySave(() => deleteField(field.id))) leave();
  };
  return (
    <Screen style={[styles.page, settling]} foot={edited && <SaveBar onSave={save} />}>
      <HeaderTitle>{field.name}</HeaderTitle>
      <FieldOverview
        field={useDeferredValue(field)}
        hazards={useDeferredValue(hazards)}
        state={coming ? '' : state}
        events={events}
      />
      <FieldDetails {...form} />
      <View style={styles.history}>
        <Heading>History</Heading>
        <Yields events={events} />
        <AddRecord
          field={field}
          events={events}
          form={record}
          kind={kind}
          onKind={setKind}
          onSaved={(follows) => edit((was) => giveWay(was, follows))}
        />
        {events.length ? (
          <RecordList events={events} />
        ) : coming ? (
          <Coming when={coming} />
        ) : (
          <Body>Nothing recorded yet.</Body>
        )}
      </View>
      <Pair>
        <BigButton
          half
          variant="ghost"
          title="Change outline"
          onPress={() => router.push({ pathname: '/field-draw', params: { id: field.id } })}
        />
        <BigButton half variant="ghost" title="Delete field" onPress={remove} />
      </Pair>
    </Screen>
  );
}

const STAYS = 'Its outline goes. Records already kept on it stay in your history.';

const styles = StyleSheet.create({
  page: { gap: 18 },
  history: { gap: 14 },
});
