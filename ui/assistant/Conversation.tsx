import { memo, useLayoutEffect, useRef } from 'react';
import { GREETING, type ChatMessage } from '@/lib/assistant/chat';
import { ChatList, type Chat } from '@/ui/kit/ChatList';
import { Message } from './Message';

type Props = {
  /** The oldest first. */
  chat: readonly ChatMessage[];
};

/** The greeting that every chat begins with is for the assistant. */
export const isSaid = ({ id }: ChatMessage) => id !== GREETING.id;

/** The chat so far. What comes in is scrolled to: to its end, or its first line where it's taller than the list. */
export const Conversation = memo(function Conversation({ chat }: Props) {
  const messages = chat.filter(isSaid).reverse();
  const list = useRef<Chat>(null);
  const newest = messages[0]?.id;
  const isNew = useRef(false);
  useLayoutEffect(() => void (isNew.current = true), [newest]);
  /** How tall a new message is, is known once it has made the list longer: on a busy phone that takes a while. */
  const showNew = () => {
    if (!isNew.current) return;
    isNew.current = false;
    setTimeout(() => list.current?.toNewest(), 100);
  };
  return (
    <ChatList
      ref={list}
      data={messages}
      onContentSizeChange={showNew}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <Message message={item} />}
    />
  );
});
