import { useFocusEffect } from 'expo-router';
import { useCallback, useMemo, useState } from 'react';
import { revision } from '@/lib/store/db';
import { todayIso } from '@/lib/base/days';
import { loadAttention, readDue, UNREAD } from '@/lib/today/attention';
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
    const keep = (news: Partial<typeof UNREAD>) => {
      if (here) hold((was) => ({ ...was, ...news }));
    };
    void loadAttention(keep, readOnly);
    let soon: ReturnType<typeof setTimeout> | undefined;
    const leave = revision.listen(() => (soon ??= setTimeout(() => ((soon = undefined), void readDue(keep)), 500)));
    return () => ((here = false), leave(), clearTimeout(soon));
  }, [readOnly]);
  useFocusEffect(look);
  const rows = useMemo(() => attentionRows(held, todayIso()), [held]);
  return { rows, loaded: held.loaded, incomplete: held.incomplete, unread };
}
