import { setAudioModeAsync } from 'expo-audio';

let recording = false;

/** Has the phone's sound system record, or only play. Both are heard though the phone is set to silent. */
export async function setRecording(on: boolean) {
  recording = on;
  await setAudioModeAsync({ allowsRecording: on, playsInSilentMode: true });
}

/** What plays while somebody records mustn't end the recording. */
export const readyToPlay = async () => recording || setRecording(false);
