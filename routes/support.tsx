import { useLocalSearchParams } from 'expo-router';
import { useRef } from 'react';
import type { FlatList } from 'react-native';
import { readChat } from '@/lib/account/support/chat';
import type { SupportMessage } from '@/lib/store/talk/support';
import { Composer } from '@/ui/account/support/Composer';
import { Conversation } from '@/ui/account/support/Conversation';
import { SetUpFirst } from '@/ui/account/support/SetUpFirst';
import { useReplies } from '@/ui/account/support/useReplies';
import { Frame } from '@/ui/kit/Frame';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useRecords } from '@/ui/useRecords';

/** The talk with the support team. */
export default function Support() {
  const { prefill } = useLocalSearchParams<{ prefill?: string }>();
  const chat = useRecords(readChat);
  const isTold = useReplies(chat.data?.hasFarm);
  const list = useRef<FlatList<SupportMessage>>(null);
  const toEnd = () => void setTimeout(() => list.current?.scrollToOffset({ offset: 0, animated: true }), 60);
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
