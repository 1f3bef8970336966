import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import type { ChatMessage } from '@/lib/assistant/chat';
import { confirmDraft } from '@/lib/assistant/drafts/confirm';
import { checkDraft, draftLines } from '@/lib/assistant/drafts/draftLines';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

const TITLES = { birth: 'Draft birth', treatment: 'Draft treatment', invoice: 'Draft invoice' };

/** The record that the assistant drew up with a message, for the farmer to confirm. */
export function Draft({ message: { id, draft, draftDone, draftOpened } }: { message: ChatMessage }) {
  const isInvoice = draft?.kind === 'invoice';
  // Read again when a day begins too, so that "today" stays true.
  const { data } = useRecords(checkDraft, JSON.stringify(((isInvoice || !draftDone) && draft) || null));
  if (!draft) return null;
  const toSave = data?.inForm ? 'Check it and save' : 'Confirm — save it';
  const confirm = async () => {
    const form = await confirmDraft(id, draft);
    if (form) router.push(form);
  };
  return (
    <Card style={styles.card}>
      <Heading>{TITLES[draft.kind]}</Heading>
      {draftLines(id, draft, data?.scheme).map((line, i) => (
        <Body key={i}>{line}</Body>
      ))}
      {data?.warning && <Body style={styles.warning}>{data.warning}</Body>}
      {draftDone ? (
        <Text style={styles.done}>{isInvoice || draftOpened ? 'Opened ✓' : 'Saved ✓'}</Text>
      ) : (
        <BigButton
          title={isInvoice ? 'Check it and send' : toSave}
          onPress={() => trySave(confirm)}
          style={styles.button}
        />
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 6, alignSelf: 'stretch' }, // no long name makes it wider than the screen
  warning: { color: colors.twine },
  done: { fontWeight: '700', fontSize: 15.5, marginTop: 8 },
  button: { marginTop: 8 },
});
