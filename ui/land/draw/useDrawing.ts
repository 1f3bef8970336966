import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { begin, goTo, outlineFound, type Job } from '@/lib/land/draw/drawing';
import { noOutline, NOT_FETCHED } from '@/lib/land/draw/drawingWords';
import { outlineAt } from '@/lib/land/lookUps/parcels';
import { centreOf, polygonOf, type Outline } from '@/lib/store/land/outlines';
import { useLatest } from '@/ui/kit/useLatest';
import type { FarmMapHandle } from '../FarmMap';

/** An outline to show, whole or from near by, after so many ms. */
type Look = { outline: Outline; near?: boolean; after: number };

/** A drawing as it grows, and its map: it fetches the outline of what was tapped, and shows the whole of it. */
export function useDrawing(job: Job) {
  const { building } = job;
  const map = useRef<FarmMapHandle>(null);
  const covered = useRef(0); // of the map's top, by the banner: in large text it's more
  const [drawing, draw, latest] = useLatest(() => begin(job));
  // The map has to be drawn before it can move.
  const [look, lookAt] = useState<Look | null>(job.outline && { outline: job.outline, near: building, after: 400 });

  useEffect(() => {
    if (!look) return;
    const { outline, near, after } = look;
    const timer = setTimeout(() => {
      if (near) map.current?.flyTo(centreOf(outline), 18);
      else map.current?.fit([outline], [Math.max(120, covered.current + 30), 40, 40, 40]);
    }, after);
    return () => clearTimeout(timer);
  }, [look]);

  const answered = useEffectEvent((outline: Outline | null, why: readonly [string, string]) => {
    draw((was) => outlineFound(job, was, outline));
    if (outline) lookAt({ outline, near: building, after: 50 });
    else void tell(...why);
  });
  const { asking } = drawing;
  useEffect(() => {
    if (!asking) return;
    let wanted = true; // until the farmer goes on without it
    const found = building ? map.current!.buildingAt(asking) : outlineAt(asking);
    found.then(
      (outline) => wanted && answered(outline, noOutline(building)),
      () => wanted && answered(null, NOT_FETCHED),
    );
    return () => void (wanted = false);
  }, [asking, building]);

  /** Goes on from tapping corners to dragging them. More buttons stand below the map then, and would cover some. */
  const adjust = () => {
    draw((was) => goTo(was, 'adjust'));
    lookAt({ outline: polygonOf(latest.current.points), after: 50 });
  };

  const onBanner = (y: number) => void (covered.current = y);
  return { map, drawing, latest, draw, adjust, onBanner };
}
