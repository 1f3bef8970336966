import { StyleSheet } from 'react-native';
import { readNotebook } from '@/lib/assistant/notebook';
import { Note } from '@/ui/assistant/Note';
import { TellTovo } from '@/ui/assistant/TellTovo';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Body, Heading } from '@/ui/kit/text';
import { useRecords } from '@/ui/useRecords';

/** What the farmer told the assistant, to add to and to strike out. */
export default function TovoNotes() {
  const { data, ...records } = useRecords(readNotebook);
  return (
    <ListScreen
      records={{ ...records, data: data?.notes }}
      header={
        <>
          <Body style={styles.about}>
            Everything you have told Tovo that the records don’t hold. He takes it into account every time he looks at
            the farm. Strike out anything that’s wrong.
          </Body>
          {data && <TellTovo goal={data.goal} reload={records.reload} />}
          <Heading style={styles.heading}>His notebook</Heading>
        </>
      }
      empty="Nothing yet. Tell him in the chat, or above, and it lands here."
    >
      {(note) => <Note note={note} />}
    </ListScreen>
  );
}

const styles = StyleSheet.create({ about: { marginBottom: 18 }, heading: { marginBottom: 12 } });
