import { useCallback, useRef } from 'react';
import { Dimensions, type FlatList, type View } from 'react-native';
import type { Piece } from '@/ui/kit/pieces';

/**
 * Leads the farmer to a line of a list: `bring` scrolls `list` to where `line` is drawn. The list only guesses where that
 * lies until the lines about it are drawn too, so it's looked for again. What the top of the page shows stays there.
 */
export function useInSight() {
  const list = useRef<FlatList<Piece>>(null);
  const line = useRef<View>(null);
  const bring = useCallback(() => {
    const look = () => {
      const page = list.current?.getScrollResponder() as { getInnerViewRef?: () => View | null } | null | undefined;
      const lines = page?.getInnerViewRef?.();
      if (!lines) return;
      const { height } = Dimensions.get('window');
      line.current?.measureLayout(lines, (_, top) =>
        list.current?.scrollToOffset({ offset: top < height / 2 ? 0 : top, animated: false }),
      );
    };
    const again = [50, 150, 350].map((ms) => setTimeout(look, ms));
    return () => again.forEach(clearTimeout);
  }, []);
  return { list, line, bring };
}

export type Sight = ReturnType<typeof useInSight>;
