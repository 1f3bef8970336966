import { useMemo, type Dispatch, type Ref, type SetStateAction } from 'react';
import { dragBegins, shapeOf, tapped, type Drawing, type Job } from '@/lib/land/draw/drawing';
import { bannerCredit, bannerMain, bannerSub } from '@/lib/land/draw/drawingWords';
import { landUnder, onMap } from '@/lib/land/draw/drawnOver';
import type { FieldRecord } from '@/lib/store/land/fields';
import { FarmMap, type FarmMapHandle } from '../FarmMap';
import { MapBanner } from '../MapBanner';

type Props = {
  ref: Ref<FarmMapHandle>;
  job: Job;
  /** All that is on the farm's map by now. */
  land: readonly FieldRecord[];
  drawing: Drawing;
  draw: Dispatch<SetStateAction<Drawing>>;
  /** Hears how far down the map its banner reaches. */
  onBanner: (y: number) => void;
};

/** The farm's map to tap and drag on. */
export function DrawingMap({ ref, job, land, drawing, draw, onBanner }: Props) {
  const under = useMemo(() => landUnder(job, land), [job, land]);
  const drawn = useMemo(() => onMap(job, drawing), [job, drawing]);
  const main = bannerMain(job, drawing);
  const editable = drawing.step === 'adjust' && !drawing.moving;
  return (
    <FarmMap
      ref={ref}
      {...under}
      {...drawn}
      pickBuildings={job.building && job.mode === 'area'}
      drawing={shapeOf(job)}
      editable={editable}
      interactive={!editable}
      onDrawTap={(point) => draw((was) => tapped(job, was, point))}
      onDragStart={() => draw(dragBegins)}
      onDraftChange={(points) => draw((was) => ({ ...was, points }))}
    >
      {!!main && drawing.step !== 'name' && (
        <MapBanner
          main={main}
          sub={bannerSub(job, drawing)}
          credit={bannerCredit(job, drawing)}
          busy={!!drawing.asking}
          onReach={onBanner}
        />
      )}
    </FarmMap>
  );
}
