import { useLocalSearchParams } from 'expo-router';
import { useRef } from 'react';
import { readChat } from '@/lib/account/support/chat';
import { Composer } from '@/ui/account/support/Composer';
import { Conversation } from '@/ui/account/support/Conversation';
import { SetUpFirst } from '@/ui/account/support/SetUpFirst';
import { useReplies } from '@/ui/account/support/useReplies';
import type { Chat } from '@/ui/kit/ChatList';
import { Frame } from '@/ui/kit/Frame';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useRecords } from '@/ui/useRecords';

/** The talk with the support team. */
export default function Support() {
  const { prefill } = useLocalSearchParams<{ prefill?: string }>();
  const chat = useRecords(readChat);
  const isTold = useReplies(chat);
  const list = useRef<Chat>(null);
  const toEnd = () => void setTimeout(() => list.current?.toEnd(), 60);
  if (!chat.data)
    return (
      <Screen>
        <Missing {...chat} />
      </Screen>
    );
  if (!chat.data.hasFarm) return <SetUpFirst />;
  return (
    <Frame footed>
      <Conversation ref={list} messages={chat.data.messages} isAll={isTold} />
      <Composer prefill={typeof prefill === 'string' ? prefill : ''} onSent={toEnd} />
    </Frame>
  );
}
