import { inCache, writeText } from './files.node';
import type { NoRecorder, Recorder } from './recorder';

/** For tests: what the next press of a microphone meets, how loud it is there, and whether one listens now. */
export const microphone = { next: 'ok' as 'ok' | NoRecorder, decibels: -20 as number | undefined, isOn: false };

export async function record(): Promise<Recorder | NoRecorder> {
  if (microphone.next !== 'ok') return microphone.next;
  microphone.isOn = true;
  return {
    hear: () => (microphone.isOn ? { decibels: microphone.decibels } : undefined),
    stop: async () => {
      microphone.isOn = false;
      const address = inCache('recording.m4a');
      await writeText(address, 'a voice');
      return address;
    },
  };
}
