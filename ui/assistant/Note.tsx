import { StyleSheet, View } from 'react-native';
import { noteHead } from '@/lib/assistant/notebook';
import { isSure } from '@/lib/device/dialogs';
import { forgetNote, type TovoNote } from '@/lib/store/talk/notebook';
import { Card } from '@/ui/kit/Card';
import { CrossButton } from '@/ui/kit/CrossButton';
import { Body, Small } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';

/** One note of the assistant's notebook, which the farmer can strike out. */
export const Note = ({ note }: { note: TovoNote }) => (
  <Card style={styles.card}>
    <View style={styles.words}>
      <Small>{noteHead(note)}</Small>
      <Body>{note.text}</Body>
    </View>
    <CrossButton label="Strike it out" onPress={() => void askToStrikeOut(note)} />
  </Card>
);

async function askToStrikeOut({ id, text }: TovoNote) {
  const what = `Tovo will stop taking this into account:\n\n“${text}”`;
  if (await isSure('Strike it out?', what, 'Strike it out')) await takeOut(() => forgetNote(id));
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 12 },
  words: { flex: 1, minWidth: 0, gap: 4 },
});
