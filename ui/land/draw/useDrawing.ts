import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { begin, outlineFound, type Job } from '@/lib/land/drawing';
import { noOutline, NOT_FETCHED } from '@/lib/land/drawingWords';
import { outlineAt } from '@/lib/land/parcels';
import { centreOf, type Outline } from '@/lib/store/land/outlines';
import type { FarmMapHandle } from '../FarmMap';

/** A drawing as it grows, and its map: it fetches the outline of what was tapped, and shows the whole of it. */
export function useDrawing(job: Job) {
  const { building } = job;
  const map = useRef<FarmMapHandle>(null);
  const [drawing, draw] = useState(() => begin(job));
  // The map has to be drawn before it can move.
  const [look, lookAt] = useState(job.outline && { outline: job.outline, after: 400 });

  useEffect(() => {
    if (!look) return;
    const { outline, after } = look;
    const timer = setTimeout(() => {
      if (building) map.current?.flyTo(centreOf(outline), 18);
      else map.current?.fit([outline], [120, 40, 40, 40]); // the banner covers the top
    }, after);
    return () => clearTimeout(timer);
  }, [look, building]);

  const answered = useEffectEvent((outline: Outline | null, why: readonly [string, string]) => {
    draw((was) => outlineFound(job, was, outline));
    if (outline) lookAt({ outline, after: 50 });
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

  return { map, drawing, draw };
}
