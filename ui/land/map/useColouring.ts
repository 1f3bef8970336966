import { useMemo, useState } from 'react';
import { saveColourBy, type ColourBy } from '@/lib/land/map/colourings';
import { colouringOf } from '@/lib/land/map/mapColours';
import type { Land, Recorded } from '@/lib/land/map/mapRecords';

/** What the fields are coloured by, as this phone keeps it, and the colours; none until the records have been read. */
export function useColouring(land: Land, recorded?: Recorded) {
  const [picked, pick] = useState<ColourBy>();
  const by = picked ?? recorded?.colourBy ?? 'stock';
  const colouring = useMemo(() => recorded && colouringOf(by, land, recorded), [by, land, recorded]);
  const colourBy = (key: ColourBy) => {
    pick(key);
    void saveColourBy(key);
  };
  /** Whether the field stands in the colour of its lime. */
  const tellsLime = (id: string) => by === 'lime' && !!colouring && id in colouring.tints;
  return { by, colouring, colourBy, tellsLime };
}
