import { router, useLocalSearchParams } from 'expo-router';
import { useRef, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { finished, goTo, jobOf, stepBack, type DrawingParams, type Job } from '@/lib/land/draw/drawing';
import { drawingTitle } from '@/lib/land/draw/drawingWords';
import { newNaming, saveDrawn, saveNew } from '@/lib/land/draw/drawnSaves';
import { listFields, type FieldRecord } from '@/lib/store/land/fields';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useInFront } from '@/ui/kit/useInFront';
import { useOwnBack } from '@/ui/kit/useOwnBack';
import { useSettling } from '@/ui/kit/useSettling';
import { Controls } from '@/ui/land/draw/Controls';
import { DrawingMap } from '@/ui/land/draw/DrawingMap';
import { NameForm } from '@/ui/land/draw/NameForm';
import { useDrawing } from '@/ui/land/draw/useDrawing';
import { MapPage } from '@/ui/land/MapPage';
import { NoPlace } from '@/ui/land/NoPlace';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

const allLand = () => listFields(false, 'all');

/** Draws outlines, gates and hazards on the farm's map, and measures on it. */
export default function FieldDraw() {
  const { id, mode, kind, h } = useLocalSearchParams<DrawingParams>();
  return <Opening key={[id, mode, kind, h].join()} id={id} mode={mode} kind={kind} h={h} />;
}

/** Settles what is to be drawn as soon as the land has been read, and leaves it at that. */
function Opening(params: DrawingParams) {
  const records = useRecords(allLand);
  const [job, setJob] = useState<Job | null>(null);
  const land = records.data;
  if (land && !job) {
    const found = jobOf(params, land);
    if (found) setJob(found);
  }
  return job && land ? <Draw job={job} land={land} /> : <NoPlace what="field" records={records} />;
}

function Draw({ job, land }: { job: Job; land: readonly FieldRecord[] }) {
  const { map, drawing, latest, draw, adjust, onBanner } = useDrawing(job);
  const form = useAnswers(newNaming);
  const [saving, setSaving] = useState(false);
  const leaving = useRef(false);
  const inFront = useInFront();
  const settling = useSettling(drawing.step);

  const before = stepBack(job, drawing);
  useOwnBack({ own: saving || !!before, onBack: () => !saving && before && draw(before), leaving });

  /** Stores it and leaves; once that is done, no further press stores it again. */
  const save = async <Saved,>(work: () => Promise<Saved>, leave: (saved: Saved) => void) => {
    if (leaving.current) return;
    setSaving(true);
    const done = await trySave(work);
    setSaving(false);
    if (!done) return;
    leaving.current = true;
    await inFront();
    leave(done.result);
  };

  const finish = () => {
    const drawn = latest.current;
    const next = finished(job, drawn);
    if (typeof next === 'object') return tell(next.say);
    if (next === 'save') return save(() => saveDrawn(job, drawn), router.back);
    if (next === 'leave') return router.back();
    if (next === 'adjust') return adjust();
    if (next !== 'stay') draw(goTo(drawn, next));
  };

  const saveNamed = () => {
    if (!form.answers.name.trim()) return tell('Give the field its name', 'The one you’d tell a contractor.');
    return save(
      () => saveNew(job, drawing, form.answers),
      ({ id }) => router.replace(job.building ? `/building?id=${id}` : `/field?id=${id}`),
    );
  };

  return (
    <MapPage
      title={drawingTitle(job)}
      most={440}
      style={settling}
      map={<DrawingMap ref={map} job={job} land={land} drawing={drawing} draw={draw} onBanner={onBanner} />}
    >
      {drawing.step === 'name' ? (
        <NameForm
          job={job}
          drawing={drawing}
          form={form}
          onSave={saveNamed}
          onBack={() => draw(goTo(drawing, 'adjust'))}
        />
      ) : (
        <Controls job={job} drawing={drawing} draw={draw} onFinish={finish} />
      )}
    </MapPage>
  );
}
