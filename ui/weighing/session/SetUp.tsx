import { router } from 'expo-router';
import type { RunningSession } from '@/lib/weighing/session/runSession';
import { BigButton } from '@/ui/kit/BigButton';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Steps, type WizardStep } from '@/ui/kit/Steps';
import { Hint } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { useWatchedPart } from '@/ui/kit/useWatched';
import { ScaleBar } from './ScaleBar';
import { WhereRead } from './WhereRead';
import { useScaleState } from '../scales/useScale';

export type Ways = { weights: 'scales' | 'hand'; tags: 'wand' | 'hand' };

type Props = {
  running: RunningSession;
  /** How weights and tags come in. */
  ways: Form<Ways>;
  onStart: () => void;
};

/** What a weigh session begins with: its day, and how weights and tags come in. */
export function SetUp({ running, ways: { answers, picked }, onStart }: Props) {
  const { shown, change } = running;
  const day = useWatchedPart(shown, (session) => session.day);
  const tagsRead = useWatchedPart(shown, (session) => session.tagsRead);
  const isConnected = useScaleState().status === 'connected';
  const steps: WizardStep[] = [
    {
      key: 'day',
      title: 'Start a weigh session',
      hint: 'Which day are you weighing?',
      body: (
        <>
          <DateField past label="Weigh day" value={day} onChange={(to) => change((now) => ({ ...now, day: to }))} />
          <LinkLine title="All weights, daily gain and the spreadsheet ›" onPress={() => router.push('/weights')} />
        </>
      ),
    },
    {
      key: 'scales',
      title: 'Weights',
      hint: 'Connect the scales and steady weights fill themselves in, or type each one.',
      ready: answers.weights === 'hand' || isConnected,
      missing: 'Connect the scales first, or choose to type the weights in.',
      body: (
        <>
          <Choice
            options={[
              { key: 'scales', label: 'Connect scales' },
              { key: 'hand', label: 'Type weights in' },
            ]}
            {...picked('weights')}
          />
          {answers.weights === 'scales' && <ScaleBar />}
        </>
      ),
    },
    {
      key: 'tags',
      title: 'Tags',
      hint: 'Read each tag with the EID wand, or type the last few digits.',
      ready: answers.weights === 'hand' || !!tagsRead,
      missing: 'Say where each tag is read.',
      body: (
        <>
          <Choice
            options={[
              { key: 'wand', label: 'EID wand' },
              { key: 'hand', label: 'Type tag numbers' },
            ]}
            {...picked('tags')}
          />
          {answers.tags === 'wand' && (
            <>
              <BigButton variant="ghost" title="Connect the wand" onPress={() => router.push('/devices')} />
              <Hint>Once it's paired, every tag you read fills itself in.</Hint>
            </>
          )}
          {answers.weights === 'scales' && <WhereRead running={running} />}
        </>
      ),
    },
  ];
  return <Steps steps={steps} saveTitle="Start weighing" onSave={async () => {}} onSaved={onStart} />;
}
