import { levelOf } from '@/lib/base/voice';
import { record, type NoRecorder } from '@/lib/device/recorder';
import { useListening, type Ear, type Listener } from './useListening';

/** There is no file where the phone failed to write one. */
type Voice = { uri: string | null };

/** What was said, and for how long. */
export type Recording = Voice & { ms: number };

/** Records the farmer's voice for one screen. `onCut` is given what was said until the phone ended it by itself. */
export function useVoice(onCut?: (recording: Recording) => unknown) {
  const { start, ...listening } = useListening<Voice>(onCut);
  return { ...listening, start: () => start(recordVoice) };
}

/** How often the bars move, in ms. */
const TICK = 60;

async function recordVoice({ onLevel }: Ear): Promise<Listener<Voice> | NoRecorder> {
  const recorder = await record();
  if (typeof recorder === 'string') return recorder;
  let timer: ReturnType<typeof setInterval>;
  const ended = new Promise<void>((end) => {
    timer = setInterval(() => {
      const heard = recorder.hear();
      if (heard) onLevel(levelOf(heard.decibels, Date.now()));
      else end();
    }, TICK);
  });
  const stop = async () => {
    clearInterval(timer);
    return { uri: await recorder.stop().catch(() => null) };
  };
  return { ended, stop, cancel: stop };
}
