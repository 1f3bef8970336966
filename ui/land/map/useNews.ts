import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { todaysLook } from '@/lib/land/look/look';
import { followLand, savedNews, type LandNews } from '@/lib/land/map/landNews';
import type { LookMark } from './LookPanel';

/** What the farmer said to the items of a look, which is known by when it was made. */
type Marks = { madeAt?: string; items: Readonly<Record<number, LookMark>> };

/**
 * What the service host knows of the land: on each coming to the map as the phone has kept it, and then as it is now. The
 * assistant looks at the farm last, with all else there for it. `tooEarly` is to be set while there are no fields to
 * ask about or the farm's first records come in: it is asked once they are there.
 */
export function useNews(tooEarly: boolean) {
  const [news, setNews] = useState<LandNews>();
  const [looks, setLooks] = useState(0);
  const [marks, setMarks] = useState<Marks>({ items: {} });
  const keep = useCallback((more: LandNews) => setNews((was) => ({ ...was, ...more })), []);

  const lookNow = useCallback(
    async (again = false) => {
      setLooks((running) => running + 1);
      try {
        keep({ look: await todaysLook(again) });
      } finally {
        setLooks((running) => running - 1);
      }
    },
    [keep],
  );

  useFocusEffect(
    useCallback(() => {
      let here = true;
      const tell = (more: LandNews) => here && keep(more);
      const follow = async () => {
        tell(await savedNews());
        if (!tooEarly && (await followLand(tell)) && here) await lookNow();
      };
      follow().catch(() => {}); // what was known stays
      return () => void (here = false);
    }, [tooEarly, keep, lookNow]),
  );

  const { look = null, ...land } = news ?? {};
  const items = marks.madeAt === look?.madeAt ? marks.items : {};
  return {
    news: land,
    /** What the phone has kept of it is there. */
    isRead: news !== undefined,
    look: {
      look,
      fetching: looks > 0,
      marks: items,
      onMark: (item: number, mark: LookMark) => setMarks({ madeAt: look?.madeAt, items: { ...items, [item]: mark } }),
      onAgain: () => {
        setMarks({ items: {} });
        void lookNow(true);
      },
    },
  };
}
export type Look = ReturnType<typeof useNews>['look'];
