import { useRef, useState } from 'react';
import { say } from '@/lib/assistant/chat';
import { available } from '@/lib/assistant/listen';
import { transcribe } from '@/lib/assistant/transcribe';
import type { NoRecorder } from '@/lib/device/recorder';
import { listFields } from '@/lib/store/land/fields';
import { trySave } from '@/ui/trySave';
import { useDictation, type Dictated } from '@/ui/voice/useDictation';
import { useVoice, type Recording } from '@/ui/voice/useVoice';

const SPEECH_OFF =
  "I can't hear you — the microphone or speech recognition is switched off for Tavrel. Turn them on in your phone's settings (Tavrel) and try again.";
const NO_VOICE: Record<NoRecorder, string> = {
  denied:
    "I can't hear you — the microphone is switched off for Tavrel. Turn it on in your phone's settings and try again.",
  failed: "The microphone wouldn't start. Close Tavrel, open it again and have another go.",
};
const SILENCE = "I didn't catch anything. Tap the mic and talk a bit closer to the phone.";
const BROKEN = 'My ears went funny there. Tap the mic and try again.';

const remark = (text: string) => trySave(() => say(text));

/**
 * Talking to the assistant: what the farmer says goes to `addWords`, which puts it behind whatever the input holds by
 * then. The phone turns speech into words itself where it can; else it is recorded, and the service host does.
 */
export function useTalk(addWords: (words: string) => void) {
  /** Dictation failed on this screen, which records from then on. */
  const isGivenUp = useRef(false);
  /** How many talks are still being turned into words. */
  const [reading, setReading] = useState(0);
  const lastRead = useRef<Promise<void>>(null);

  const whileReading = async (read: () => Promise<unknown>) => {
    setReading((now) => now + 1);
    await read();
    setReading((now) => now - 1);
  };

  const takeWords = async ({ text, error }: Dictated) => {
    if (text) return addWords(text);
    const isSilence = !error || error === 'no-speech';
    if (!isSilence && error !== 'speech-timeout') isGivenUp.current = true;
    await remark(isSilence ? SILENCE : BROKEN);
  };
  const takeRecording = (recording: Recording) => {
    const reading = trySave(() => transcribe(recording));
    const addAfter = async (last: Promise<void> | null) => {
      await last; // a short talk may be read before a long one that came first
      const heard = await reading;
      if (heard?.result) addWords(heard.result);
    };
    return whileReading(() => (lastRead.current = addAfter(lastRead.current)));
  };
  // What the phone ends by itself, as after a pause or for a call, is taken as if the farmer had.
  const dictation = useDictation(takeWords);
  const voice = useVoice(takeRecording);

  const startTalk = async () => {
    if (!isGivenUp.current && available()) {
      const started = await dictation.start(await placeNames());
      if (started === 'ok') return;
      if (started === 'denied') return void (await remark(SPEECH_OFF));
      isGivenUp.current = true;
    }
    const started = await voice.start();
    if (started !== 'ok') await remark(NO_VOICE[started]);
  };

  const stopTalk = () =>
    whileReading(async () => {
      const said = await dictation.stop(); // the phone may still be at the last words
      if (said) return takeWords(said);
      const recording = await voice.stop();
      if (recording) await takeRecording(recording);
    });

  const { levels, ms } = dictation.recording ? dictation : voice;
  const talking = dictation.recording || voice.recording;
  return {
    talking,
    /** Whether something was said that would be lost with the screen. */
    isUnread: talking || reading > 0,
    levels,
    ms,
    /** What was understood so far; undefined where sound alone is recorded. */
    words: dictation.recording ? dictation.words : undefined,
    startTalk,
    stopTalk,
    cancelTalk: () => (dictation.recording ? dictation.cancel() : voice.cancel()),
  };
}

/** What the farm's fields and buildings are called, so that they are understood. */
const placeNames = async () =>
  (await listFields(false, 'all').catch(() => [])).flatMap(({ name }) => name?.trim() || []);
