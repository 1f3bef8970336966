import { useEffect, useRef, useState, type RefObject } from 'react';
import type { View } from 'react-native';
import type { FieldRecord } from '@/lib/store/land/fields';
import { parseGeometry, type Outline } from '@/lib/store/land/outlines';
import type { FarmMapHandle } from '../FarmMap';

/** What lies over the map's upper end, and the margins, in points. */
const [TOP, SIDE, BOTTOM] = [120, 40, 40];
/** The rest gives way before an outline is drawn smaller than this. */
const LEAST = 50;

/** The room to leave round an outline on a map of that height, the lower part of which is covered. */
function clearOf(height: number, covered: number) {
  const free = (height || Infinity) - covered;
  const top = Math.min(TOP, Math.max(0, free - LEAST));
  const bottom = Math.min(BOTTOM, Math.max(0, free - top - LEAST));
  return [top, SIDE, covered + bottom, SIDE];
}

const heightOf = (view: View | null) =>
  new Promise<number>((tell) => (view ? view.measure((_x, _y, _width, height) => tell(height)) : tell(0)));

/** Brings a field or building to where neither the panel nor the strips lie over it. */
export function useShowPlace(map: RefObject<FarmMapHandle | null>) {
  const ground = useRef<View>(null);
  const panel = useRef<View>(null);
  const [shown, show] = useState<{ outline: Outline }>();
  // The panel that the same tap opened must be there to be measured.
  useEffect(() => {
    if (!shown) return;
    void Promise.all([ground, panel].map(({ current }) => heightOf(current))).then(([height = 0, covered = 0]) =>
      map.current?.fit([shown.outline], clearOf(height, covered)),
    );
  }, [shown, map]);
  const showPlace = (place: Pick<FieldRecord, 'geometry'>) => {
    const outline = parseGeometry(place);
    if (outline) show({ outline });
  };
  return { ground, panel, showPlace };
}
