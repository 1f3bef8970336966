import { useRef, useState } from 'react';
import { SLIP } from '@/lib/device/drawnDialogs';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { MapTab } from './MapTabs';

type PanelName = Exclude<MapTab, 'crops'> | 'look';

/** What is in front on the map: the field or building that was picked, or else the open panel. */
export function useFront(places: readonly FieldRecord[]) {
  const [picked, pick] = useState<string | null>(null);
  const [open, setOpen] = useState<PanelName | null>(null);
  const changedAt = useRef(0);
  const place = places.find(({ id }) => id === picked);
  const panel = place ? null : open;
  const change = (id: string | null, name: PanelName | null) => {
    changedAt.current = Date.now();
    pick(id);
    setOpen(name);
  };
  /** The second of two quick taps mustn't put away what the first one brought. */
  const putAway = (name: PanelName | null) => {
    if (Date.now() - changedAt.current > SLIP) change(null, name);
  };
  return {
    place,
    panel,
    pick: (id: string) => change(id, open),
    /** Shows a panel, or nothing. */
    show: (name: PanelName | null) => change(null, name),
    /** A tap on the map picks a place, or lets go of the one that is picked. */
    togglePlace: (id: string) => (place?.id === id ? putAway(open) : change(id, open)),
    /** A tab shows its panel, or closes it when that is in front. */
    togglePanel: (name: PanelName) => (panel === name ? putAway(null) : change(null, name)),
  };
}
export type Front = ReturnType<typeof useFront>;
