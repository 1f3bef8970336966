import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import type { ChatMessage } from '@/lib/assistant/chat';
import { confirmDraft } from '@/lib/assistant/confirm';
import type { ChatDraft } from '@/lib/assistant/draft';
import { checkDraft, draftLines } from '@/lib/assistant/draftLines';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Small, Text } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

const TITLES = { birth: 'Draft birth', treatment: 'Draft treatment', invoice: 'Draft invoice' };

/** The record that the assistant drew up with a message, for the farmer to confirm. */
export function Draft({ message: { id, draft, draftDone, draftOpened } }: { message: ChatMessage }) {
  if (!draft) return null;
  const opened = draftOpened || draft.kind === 'invoice';
  return (
    <Card style={styles.card}>
      <Heading>{TITLES[draft.kind]}</Heading>
      {draftLines(id, draft).map((line, i) => (
        <Body key={i}>{line}</Body>
      ))}
      {draftDone ? (
        <Text style={styles.done}>{opened ? 'Opened ✓' : 'Saved ✓'}</Text>
      ) : (
        <Confirm id={id} draft={draft} />
      )}
    </Card>
  );
}

/** What the farm's records say of it decides what its button does; the press looks again. */
function Confirm({ id, draft }: { id: string; draft: ChatDraft }) {
  const { data } = useRecords(checkDraft, JSON.stringify({ id, draft }));
  const toSave = data?.inForm ? 'Check it and save' : 'Confirm — save it';
  const confirm = async () => {
    const form = await confirmDraft(id, draft);
    if (form) router.push(form);
  };
  return (
    <>
      {data?.lines.map((line) => (
        <Small key={line}>{line}</Small>
      ))}
      <BigButton
        title={draft.kind === 'invoice' ? 'Check it and send' : toSave}
        onPress={() => trySave(confirm)}
        style={styles.button}
      />
    </>
  );
}

const styles = StyleSheet.create({
  card: { gap: 6 },
  done: { fontWeight: '700', fontSize: 15.5, marginTop: 8 },
  button: { marginTop: 8 },
});
