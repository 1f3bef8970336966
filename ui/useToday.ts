import { useCallback, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { useFollowed } from './useRecords';

/**
 * Today where the farmer stands, also on a screen that stays open past midnight. What `useRecords` reads begins the new day
 * by itself.
 */
export function useToday() {
  const [today, setToday] = useState(todayHere);
  const look = useCallback(async () => {
    setToday(todayHere());
    return true;
  }, []);
  useFollowed(look);
  return today;
}
