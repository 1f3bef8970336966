import { AudioModule, RecordingPresets, requestRecordingPermissionsAsync, type RecordingOptions } from 'expo-audio';
import { AppState, Platform } from 'react-native';
import { setRecording } from './audioMode';

/** A recording that runs. */
export type Recorder = {
  /** Undefined once the phone has stopped it by itself, as for a call; else its level in decibels, where one is told. */
  hear: () => { decibels?: number } | undefined;
  /** Ends it and gives the address of its file, an .m4a, or null where there is none. */
  stop: () => Promise<string | null>;
};

/** The farmer refused the microphone, or it didn't start. */
export type NoRecorder = 'denied' | 'failed';

const OPTIONS: RecordingOptions = { ...RecordingPresets.HIGH_QUALITY!, isMeteringEnabled: true };

export async function record(): Promise<Recorder | NoRecorder> {
  try {
    if (!(await requestRecordingPermissionsAsync()).granted) return 'denied';
    await setRecording(true);
    return await start();
  } catch {
    await setRecording(false).catch(() => {});
    return 'failed';
  }
}

async function start(): Promise<Recorder> {
  // The options stand here as the phone's own side reads them. It needs them again to write each recording to a new file.
  const own = Platform.OS === 'ios' ? OPTIONS.ios : OPTIONS.android;
  // eslint-disable-next-line import/namespace -- a native module, which the package names in no file
  const recorder = new AudioModule.AudioRecorder({ ...OPTIONS, ...own });
  await recorder.prepareToRecordAsync(OPTIONS);
  recorder.record();
  // In the background the phone pauses it, and would go on by itself on the way back.
  let isCut = false;
  const listening = AppState.addEventListener('change', (state) => (isCut ||= state === 'background'));
  return {
    hear: () => {
      const { metering } = recorder.getStatus(); // which on an iPhone also says that it records while a call keeps it silent
      return recorder.isRecording && !isCut ? { decibels: metering } : undefined;
    },
    stop: async () => {
      listening.remove();
      await recorder.stop().catch(() => {});
      await setRecording(false).catch(() => {});
      const { uri } = recorder;
      recorder.release();
      return uri || null;
    },
  };
}
