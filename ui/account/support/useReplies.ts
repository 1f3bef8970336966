import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { SUPPORT_POLL_MS, type readChat } from '@/lib/account/support/chat';
import { markSupportSeen, pullSupport } from '@/lib/link/support/support';
import { useSayNew } from '@/ui/chat/useSayNew';
import type { Records } from '@/ui/useRecords';

type Chat = Awaited<ReturnType<typeof readChat>>;

const markSeen = () => void markSupportSeen().catch(() => {});

/**
 * Fetches replies for as long as the chat is open, counts them as read, and has a screen reader say them. Gives whether the
 * service host has told once what was written, and that is in `data`: before it nobody knows that nothing was.
 */
export function useReplies({ data, reload }: Records<Chat>) {
  const [isTold, setTold] = useState(false);
  const replies = data?.messages.filter(({ role }) => role === 'team').map(({ id, body }) => ({ id, text: body }));
  useSayNew('Tavrel', isTold ? replies?.reverse() : undefined);
  const hasFarm = data?.hasFarm;
  useFocusEffect(
    useCallback(() => {
      if (!hasFarm) return markSeen;
      let timer: ReturnType<typeof setTimeout> | undefined;
      let isOpen = true;
      const look = async () => {
        const told = await pullSupport().then(
          () => true,
          () => false, // without signal the phone shows what it holds
        );
        if (told) await reload();
        if (!isOpen) return;
        if (told) setTold(true);
        timer = setTimeout(() => void look(), SUPPORT_POLL_MS);
      };
      markSeen();
      void look();
      return () => {
        isOpen = false;
        clearTimeout(timer);
        markSeen();
      };
    }, [hasFarm, reload]),
  );
  return isTold;
}
