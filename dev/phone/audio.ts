import { writeFileSync } from 'node:fs';
import { Emitter } from './native';

/** A microphone as the phones have it: it writes to another file only where it is told once more what kind of file. */
export function audio(cache: string) {
  let count = 0;
  class AudioRecorder extends Emitter {
    uri = '';
    isRecording = false;
    constructor(readonly options: { extension?: string }) {
      super();
    }
    async prepareToRecordAsync(options?: { extension?: string }) {
      if (options) this.uri = `${cache}recording-${++count}${options.extension}`;
    }
    record() {
      this.isRecording = true;
      writeFileSync(new URL(this.uri), `voice ${count}`);
    }
    getStatus = () => ({ isRecording: this.isRecording, metering: -20 });
    async stop() {
      this.isRecording = false;
    }
    release() {}
  }
  return {
    AudioRecorder,
    requestRecordingPermissionsAsync: async () => ({ granted: true }),
    setAudioModeAsync: async () => {},
  };
}
