import type { Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { pullSupport } from '@/lib/link/support/support';
import type { SupportMessage } from '@/lib/store/talk/support';
import { ChatList, type Chat } from '@/ui/kit/ChatList';
import { Body, Slab } from '@/ui/kit/text';
import { Message } from './Message';

type Props = {
  /** The newest first. */
  messages: readonly SupportMessage[];
  /** It is known that there are no others. */
  isAll: boolean;
  ref?: Ref<Chat>;
};

/** The talk so far, under what it is for. */
export const Conversation = ({ messages, isAll, ref }: Props) => (
  <ChatList
    ref={ref}
    data={messages}
    keyExtractor={keyOf}
    renderItem={({ item }) => <Message message={item} />}
    onPull={() => pullSupport().catch(() => {})}
    header={
      <View style={styles.intro}>
        {isAll && !messages.length && <Slab role="heading">What's up?</Slab>}
        <Body>
          This goes straight to the two of us who build Tavrel — not a call centre. Tell us what's wrong, what's
          missing, or what you'd want it to do. We read every one.
        </Body>
      </View>
    }
  />
);

/** A message gets another id once it is sent. One with a picture keeps that on the screen, and a voice note goes on playing. */
const keyOf = ({ id, imageUri }: SupportMessage) => imageUri ?? id;

const styles = StyleSheet.create({ intro: { gap: 10, paddingVertical: 10 } });
