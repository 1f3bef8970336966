import type { Dispatch, SetStateAction } from 'react';
import { earlierOf, goTo, shapeOf, startAgain, undone, type Drawing, type Job } from '@/lib/land/draw/drawing';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';

type Props = {
  job: Job;
  drawing: Drawing;
  draw: Dispatch<SetStateAction<Drawing>>;
  /** What is drawn is finished: the next step, or its save. */
  onFinish: () => unknown;
};

/** The buttons below the map while something is drawn on it. */
export function Controls(props: Props) {
  const { step } = props.drawing;
  if (step === 'pick') {
    return <BigButton title="Tap the corners myself" variant="ghost" onPress={() => props.draw(toCorners)} />;
  }
  return step === 'adjust' ? <Adjusting {...props} /> : <Tapping {...props} />;
}

const toCorners = (was: Drawing) => goTo(was, 'corners');

function Adjusting({ job, drawing, draw, onFinish }: Props) {
  const { moving } = drawing;
  const isNew = !job.record;
  return (
    <>
      <Pair>
        <BigButton half title="Undo" variant="ghost" off={!earlierOf(drawing).length} onPress={() => draw(undone)} />
        <BigButton half title={isNew ? 'Looks right' : 'Save'} onPress={onFinish} />
      </Pair>
      <BigButton
        title={moving ? 'Move corners' : 'Move the map'}
        variant="ghost"
        onPress={() => draw((was) => ({ ...was, moving: !was.moving }))}
      />
      {isNew && (
        <LinkLine title={`Pick a different ${job.building ? 'building' : 'field'}`} onPress={() => draw(startAgain)} />
      )}
    </>
  );
}

const DONE = { area: 'Next', line: 'Done', gate: 'Save', hazard: 'Save' };

function Tapping({ job, draw, onFinish }: Props) {
  return (
    <Pair>
      <BigButton
        half
        title={shapeOf(job) === 'point' ? 'Clear' : 'Undo'}
        variant="ghost"
        onPress={() => draw(undone)}
      />
      <BigButton half title={DONE[job.mode]} onPress={onFinish} />
    </Pair>
  );
}
