import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { finished, goTo, isUnsaved, jobOf, stepBack, type DrawingParams, type Job } from '@/lib/land/draw/drawing';
import { drawingTitle } from '@/lib/land/draw/drawingWords';
import { newNaming, saveDrawn, saveNew } from '@/lib/land/draw/drawnSaves';
import { listFields, type FieldRecord } from '@/lib/store/land/fields';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { useInFront } from '@/ui/kit/useInFront';
import { useSettling } from '@/ui/kit/useSettling';
import { Controls } from '@/ui/land/draw/Controls';
import { DrawingMap } from '@/ui/land/draw/DrawingMap';
import { NameForm } from '@/ui/land/draw/NameForm';
import { useDrawing } from '@/ui/land/draw/useDrawing';
import { MapPage } from '@/ui/land/MapPage';
import { NoPlace } from '@/ui/land/NoPlace';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

const LOSES = 'What you drew here would be lost.';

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
  const [saving, setSaving] = useState(false); // and saved: it is left then
  const inFront = useInFront();
  const settling = useSettling(drawing.step);

  const before = saving ? null : stepBack(job, drawing);
  const leave = useAskToLeave(isUnsaved(job, drawing), saving, LOSES, before && (() => draw(before)));

  /** Stores it and goes on; once that is done, no further press stores it again. */
  const save = async <Saved,>(work: () => Promise<Saved>, goOn: (saved: Saved) => void) => {
    if (saving) return;
    setSaving(true);
    const done = await trySave(work);
    if (!done) return setSaving(false);
    await inFront();
    goOn(done.result);
  };

  const finish = () => {
    const drawn = latest.current;
    const next = finished(job, drawn);
    if (typeof next === 'object') return tell(next.say);
    if (next === 'save') return save(() => saveDrawn(job, drawn), leave);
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
