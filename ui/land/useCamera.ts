import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { whereAmI } from '@/lib/device/location';
import type { Camera, MapHandle, Point } from '@/lib/device/mapTypes';
import { bboxOf, type Outline } from '@/lib/store/land/outlines';

type Start = { outlines: readonly Outline[]; centre?: Point; zoom?: number; showMe: boolean };

const MARGIN = 40;
const GREAT_BRITAIN: Camera = { centre: [-2.5, 53.5], zoom: 5 };

/** Where the map begins, and where it goes by itself: to the outlines once they are there, else to the farmer. */
export function useCamera({ outlines, centre, zoom = 15, showMe }: Start) {
  const map = useRef<MapHandle>(null);
  const missed = useRef<[Camera, number]>(null);
  const box = bboxOf(outlines);
  const [start] = useState<Camera>(() =>
    box ? { bounds: box, padding: MARGIN } : centre ? { centre, zoom } : GREAT_BRITAIN,
  );
  const hasFitted = useRef(!!box);
  const hasOutlines = !!box;

  /** A browser may still be fetching the map: it goes there once it is made. */
  const move = useCallback((to: Camera, ms = 0) => {
    if (map.current) map.current.move(to, ms);
    else missed.current = [to, 0];
  }, []);
  const attach = useCallback((handle: MapHandle | null) => {
    map.current = handle;
    if (handle && missed.current) handle.move(...missed.current);
    if (handle) missed.current = null;
  }, []);

  const fitAll = useEffectEvent(() => {
    hasFitted.current = true;
    if (box) move({ bounds: box, padding: MARGIN });
  });
  useEffect(() => {
    if (!hasOutlines || hasFitted.current) return;
    const timer = setTimeout(fitAll, 50);
    return () => clearTimeout(timer);
  }, [hasOutlines]);

  const isLost = !hasOutlines && !centre && showMe;
  useEffect(() => {
    if (!isLost) return;
    let still = true;
    void whereAmI().then((at) => at && still && move({ centre: at, zoom: 15.5 }, 800));
    return () => void (still = false);
  }, [isLost, move]);

  return { map, attach, start, move };
}
