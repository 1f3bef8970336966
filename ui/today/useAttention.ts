import { useFocusEffect } from 'expo-router';
import { useCallback, useMemo, useState } from 'react';
import { todayIso } from '@/lib/base/days';
import { beginVisit, readDue, UNREAD, type Attention } from '@/lib/today/attention';
import { attentionRows } from '@/lib/today/rows';
import { useFollowed } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';
import { useUnreadReplies } from '@/ui/useUnreadReplies';

/**
 * What needs the farmer, as the records say it while the screen is open. The service host is asked on each coming to the
 * screen; what it answers once the screen is left is for nobody.
 */
export function useAttention({ readOnly = false } = {}) {
  const [held, hold] = useState(UNREAD);
  const unread = useUnreadReplies();
  const keep = useCallback((news: Partial<Attention>) => hold((was) => ({ ...was, ...news })), []);
  const visit = useCallback(() => {
    let here = true;
    void beginVisit((news) => here && keep(news), readOnly);
    return () => void (here = false);
  }, [keep, readOnly]);
  useFocusEffect(visit);
  useFollowed(useCallback(() => readDue(keep), [keep]));
  const pack = usePack();
  const rows = useMemo(() => attentionRows(held, todayIso(), pack), [held, pack]);
  return { rows, loaded: held.loaded, incomplete: held.incomplete, coming: held.coming, unread };
}
