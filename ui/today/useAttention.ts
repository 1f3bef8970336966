import { useFocusEffect } from 'expo-router';
import { useCallback, useMemo, useState } from 'react';
import { todayIso } from '@/lib/base/days';
import { loadAttention, UNREAD } from '@/lib/today/attention';
import { attentionRows } from '@/lib/today/rows';
import { useUnreadReplies } from '@/ui/useUnreadReplies';

/**
 * What needs the farmer, looked through anew on each return to the screen. What was found before stays until then, and
 * once the screen is left, what still comes is for nobody.
 */
export function useAttention({ readOnly = false } = {}) {
  const [held, hold] = useState(UNREAD);
  const unread = useUnreadReplies();
  const look = useCallback(() => {
    let here = true;
    void loadAttention((news) => {
      if (here) hold((was) => ({ ...was, ...news }));
    }, readOnly);
    return () => void (here = false);
  }, [readOnly]);
  useFocusEffect(look);
  const rows = useMemo(() => attentionRows(held, todayIso()), [held]);
  return { rows, loaded: held.loaded, incomplete: held.incomplete, unread };
}
