import { useState } from 'react';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { MapTab } from './MapTabs';

export type PanelName = Exclude<MapTab, 'crops'> | 'look';

/** What is in front on the map: the field or building that was picked, or else the open panel. */
export function useFront(places: readonly FieldRecord[]) {
  const [picked, pick] = useState<string | null>(null);
  const [open, setOpen] = useState<PanelName | null>(null);
  const place = places.find(({ id }) => id === picked);
  const panel = place ? null : open;
  const show = (name: PanelName | null) => {
    pick(null);
    setOpen(name);
  };
  return {
    place,
    panel,
    pick,
    /** Shows a panel, or nothing. */
    show,
    /** The same for a tab, which closes the panel that is in front. */
    toggle: (name: PanelName) => show(panel === name ? null : name),
  };
}
export type Front = ReturnType<typeof useFront>;
