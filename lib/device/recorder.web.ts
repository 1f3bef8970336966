import type { NoRecorder, Recorder } from './recorder';

/** What a phone records too, where the browser can. */
const TYPE = 'audio/mp4';

export async function record(): Promise<Recorder | NoRecorder> {
  try {
    return start(await navigator.mediaDevices.getUserMedia({ audio: true }));
  } catch (error) {
    return (error as Error).name === 'NotAllowedError' ? 'denied' : 'failed';
  }
}

function start(sound: MediaStream): Recorder {
  const release = () => sound.getTracks().forEach((track) => track.stop());
  try {
    const recorder = new MediaRecorder(sound, MediaRecorder.isTypeSupported(TYPE) ? { mimeType: TYPE } : undefined);
    const pieces: Blob[] = [];
    recorder.ondataavailable = ({ data }) => pieces.push(data);
    const ended = new Promise((resolve) => (recorder.onstop = resolve));
    const meter = newMeter(sound);
    recorder.start();
    return {
      // Behind another page or a locked screen nobody sees that it listens.
      hear: () => (recorder.state === 'recording' && !document.hidden ? { decibels: meter.read() } : undefined),
      stop: async () => {
        if (recorder.state !== 'inactive') recorder.stop();
        await ended;
        release();
        meter.close();
        return pieces.some(({ size }) => size)
          ? URL.createObjectURL(new Blob(pieces, { type: recorder.mimeType }))
          : null;
      },
    };
  } catch (error) {
    release(); // or the browser would go on showing that it listens
    throw error;
  }
}

function newMeter(sound: MediaStream) {
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(sound).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  return {
    read: () => {
      analyser.getFloatTimeDomainData(samples);
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
      return 10 * Math.log10(power || 1e-16);
    },
    close: () => void context.close(),
  };
}
