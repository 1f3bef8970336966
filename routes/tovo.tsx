import { useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { busySince } from '@/lib/assistant/busy';
import { readChatToShow } from '@/lib/assistant/chat';
import { endLostQuestion } from '@/lib/assistant/send';
import { Composer } from '@/ui/assistant/Composer';
import { Conversation, isSaid } from '@/ui/assistant/Conversation';
import { NewChat } from '@/ui/assistant/NewChat';
import { useQuestion } from '@/ui/assistant/useQuestion';
import { Welcome } from '@/ui/assistant/Welcome';
import { useSayNew } from '@/ui/chat/useSayNew';
import { Frame } from '@/ui/kit/Frame';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useWatched } from '@/ui/kit/useWatched';
import { useRecords } from '@/ui/useRecords';

/** The chat with the farm's assistant. */
export default function Tovo() {
  const { ask } = useLocalSearchParams<{ ask?: string }>();
  const chat = useRecords(readChatToShow);
  const since = useWatched(busySince);
  const question = useQuestion(typeof ask === 'string' ? ask : '', chat.reload);
  useSayNew(
    'Tovo',
    chat.data?.filter(({ role }) => role === 'assistant'),
  );
  useEffect(() => void endLostQuestion().catch(() => {}), []);
  if (!chat.data)
    return (
      <Screen>
        <Missing {...chat} />
      </Screen>
    );
  return (
    <Frame footed>
      <NewChat onNew={question.emptyTray} />
      {chat.data.some(isSaid) ? (
        <Conversation chat={chat.data} />
      ) : (
        <Welcome busy={since !== null} onAsk={question.ask} />
      )}
      <Composer question={question} since={since} />
    </Frame>
  );
}
