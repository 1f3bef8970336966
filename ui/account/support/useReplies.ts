import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { SUPPORT_POLL_MS } from '@/lib/account/support/chat';
import { markSupportSeen, pullSupport } from '@/lib/link/support/support';

const markSeen = () => void markSupportSeen().catch(() => {});

/**
 * Fetches replies for as long as the chat is open, and counts them as read. Gives whether the service host has told once
 * what was written: before that nobody knows that nothing was.
 */
export function useReplies(hasFarm: boolean | undefined) {
  const [isTold, setTold] = useState(false);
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
    }, [hasFarm]),
  );
  return isTold;
}
