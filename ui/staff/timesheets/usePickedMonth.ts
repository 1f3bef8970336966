import { useLayoutEffect, useRef, useState } from 'react';
import type { FlatList } from 'react-native';
import type { MonthSheet } from '@/lib/staff/months';
import type { Piece } from '@/ui/kit/pieces';

/** The key of the heading over the months. */
export const MONTHS_HEAD = 'months';

/**
 * The month that the farmer picked, which then stands alone under its heading. The page follows: the head of the month
 * comes into view, and on leaving it the place where it stood among the others.
 */
export function usePickedMonth(months: readonly MonthSheet[] = []) {
  const [picked, setPicked] = useState<string | null>(null);
  const list = useRef<FlatList<Piece>>(null);
  const next = useRef(-1);
  useLayoutEffect(() => {
    if (next.current >= 0) list.current?.scrollToIndex({ index: next.current, animated: false });
    next.current = -1;
  }, [picked]);

  const head = (pieces: readonly Piece[] = []) => pieces.findIndex(({ key }) => key === MONTHS_HEAD);
  return {
    list,
    month: months.find(({ key }) => key === picked),
    pick: ({ key }: MonthSheet, pieces?: readonly Piece[]) => {
      next.current = head(pieces);
      setPicked(key);
    },
    leave: (pieces?: readonly Piece[]) => {
      next.current = head(pieces) + 1 + months.findIndex(({ key }) => key === picked);
      setPicked(null);
    },
    /** Moves up a line of which the foot is below the screen. */
    moveUp: (line: string, pieces: readonly Piece[] = []) => {
      const index = pieces.findIndex(({ key }) => key === line);
      if (index >= 0) list.current?.scrollToIndex({ index, viewPosition: 0.25 });
    },
  };
}
