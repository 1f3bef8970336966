import { useCallback, useState } from 'react';
import { todayIso } from '@/lib/base/days';
import { useFollowed } from './useRecords';

/** Today, also on a screen that stays open past midnight. What `useRecords` reads begins the new day by itself. */
export function useToday() {
  const [today, setToday] = useState(todayIso);
  const look = useCallback(async () => {
    setToday(todayIso());
    return true;
  }, []);
  useFollowed(look);
  return today;
}
