import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { VOICE_MAX_MS } from '@/lib/account/support/media';
import { sendVoice } from '@/lib/account/support/sendVoice';
import { tell, type Words } from '@/lib/device/dialogs';
import { deleteFile } from '@/lib/device/files';
import type { NoRecorder } from '@/lib/device/recorder';
import { sendSupport } from '@/lib/link/support/supportQueue';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { tellFailure } from '@/ui/tellFailure';
import { trySave } from '@/ui/trySave';
import { useVoice } from '@/ui/voice/useVoice';
import { pickMedia } from './pickMedia';

const NO_VOICE: Record<NoRecorder, Words> = {
  denied: ['Microphone is off', "Turn the microphone on for Tavrel in your phone's settings, then try again."],
  failed: ["The microphone wouldn't start", 'Close Tavrel, open it again and have another go.'],
};

const tellCut = () =>
  void tell("Your voice note wasn't sent", "Tavrel stops recording when it isn't in front. Have another go.");

/** What the farmer writes, adds and says to the support team, until it is stored to be sent. */
export function useComposer(prefill: string, onSent: () => void) {
  const [draft, setDraft] = useState(prefill);
  const [attachment, setAttachment] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const [isSending, setIsSending] = useState(false);
  const voice = useVoice(tellCut);
  const text = draft.trim();
  useAskToLeave(!!attachment || (text !== '' && draft !== prefill), isSending, 'Your message would be lost.');

  const unsent = useRef<string>(null);
  useEffect(() => () => void (unsent.current && deleteFile(unsent.current).catch(() => {})), []);
  const hold = (address: string | null) => {
    unsent.current = address;
    setAttachment(address);
  };

  const work = async (task: () => Promise<unknown>) => {
    setBusy(true);
    await task().finally(() => setBusy(false));
  };

  const send = () =>
    work(async () => {
      unsent.current = null; // from here on the file is the message's
      setIsSending(true);
      const sent = await trySave(() => sendSupport(text, attachment));
      setIsSending(false);
      if (!sent) return void (unsent.current = attachment);
      setAttachment(null);
      setDraft((now) => (now.startsWith(draft) ? now.slice(draft.length) : now)); // more may have been typed meanwhile
      onSent();
    });

  const add = () =>
    work(async () => {
      const picked = await pickMedia().catch((error) => tellFailure("Couldn't add that", error));
      if (!picked) return;
      if (attachment) await deleteFile(attachment).catch(() => {});
      hold(picked);
    });

  const remove = async () => {
    hold(null);
    if (attachment) await deleteFile(attachment).catch(() => {});
  };

  const startVoice = async () => {
    const started = await voice.start();
    if (started !== 'ok') await tell(...NO_VOICE[started]);
  };

  const stopVoice = async () => {
    const recording = await voice.stop();
    if (!recording) return;
    await work(() => sendVoice(recording).then(onSent, (error) => tellFailure("Couldn't send that", error)));
  };
  const stopFull = useEffectEvent(stopVoice);
  useEffect(() => {
    if (!voice.recording) return;
    const timer = setTimeout(() => void stopFull(), VOICE_MAX_MS);
    return () => clearTimeout(timer);
  }, [voice.recording]);

  return {
    draft,
    setDraft,
    attachment,
    busy,
    voice,
    hasMessage: !!text || !!attachment,
    send,
    add,
    remove,
    startVoice,
    stopVoice,
  };
}
