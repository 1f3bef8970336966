import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { undoNote, type ChatMessage } from '@/lib/assistant/chat';
import { isSame } from '@/lib/base/same';
import { Picture } from '@/ui/chat/Picture';
import { Said } from '@/ui/chat/Said';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { Draft } from './Draft';

type Props = { message: ChatMessage };

/** Each reading gives all messages anew, though few of them changed. */
export const Message = memo(
  function Message({ message }: Props) {
    const { role, text, images, draft, noted } = message;
    return (
      <Said by={role === 'assistant' ? 'Tovo' : undefined} text={text} media={images && <Photos addresses={images} />}>
        {draft && <Draft message={message} />}
        {noted?.map((note) => (
          <View key={note.id} style={styles.note}>
            <Body numberOfLines={2} style={[styles.words, note.gone && styles.gone]}>
              {note.gone ? 'Struck out: ' : 'Noted: '}
              {note.text}
            </Body>
            {!note.gone && <LinkLine title="Undo" onPress={() => trySave(() => undoNote(note))} />}
          </View>
        ))}
      </Said>
    );
  },
  (was, now) => isSame(was, now),
);

/** Several stand side by side, on the narrowest phone too, or they would fill the screen. */
const Photos = ({ addresses }: { addresses: string[] }) => (
  <View style={styles.photos}>
    {addresses.map((address) => (
      <Picture key={address} address={address} size={addresses.length > 1 ? 88 : undefined} />
    ))}
  </View>
);

const styles = StyleSheet.create({
  photos: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 6 },
  note: { flexDirection: 'row', alignItems: 'center', gap: 12, maxWidth: '100%' },
  words: { flexShrink: 1, minWidth: 0 },
  gone: { opacity: 0.6 },
});
