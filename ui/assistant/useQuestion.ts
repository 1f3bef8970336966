import { useCallback, useState } from 'react';
import { say } from '@/lib/assistant/chat';
import type { PendingPhoto } from '@/lib/assistant/photos';
import { send } from '@/lib/assistant/send';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { trySave } from '@/ui/trySave';
import { pickPhoto } from './pickPhoto';
import { useTalk } from './useTalk';

/** So many photos go with one question. */
const MOST = 3;

/**
 * What the farmer types, says and adds, until it stands in the chat. It may begin with words that another screen gave;
 * `onSent` shows the chat anew.
 */
export function useQuestion(begun: string, onSent: () => Promise<unknown>) {
  const [input, setInput] = useState(begun);
  const [photos, setPhotos] = useState<readonly PendingPhoto[]>([]);
  const [isSending, setIsSending] = useState(false);
  const talk = useTalk((words) => setInput((now) => (now.trim() ? `${now.trimEnd()} ${words}` : words)));
  const hasText = input.trim() !== '';
  const isUnsent = photos.length > 0 || talk.isUnread || (hasText && input !== begun);
  useAskToLeave(isUnsent, isSending, 'Your question would be lost.');

  /** Asks what was typed, or a question that was offered. */
  const ask = async (text = input) => {
    setIsSending(true);
    const sent = await trySave(() => send(text, photos));
    if (sent?.result) {
      await onSent();
      // More may have been said and added meanwhile.
      setInput((now) => (now.startsWith(input) ? now.slice(input.length).trimStart() : now));
      setPhotos((now) => now.filter((photo) => !photos.includes(photo)));
    }
    setIsSending(false);
  };

  const addPhoto = async () => {
    if (photos.length >= MOST) {
      await trySave(() => say("That's 3 photos — send these first, then you can add more."));
      return;
    }
    const photo = await pickPhoto();
    if (photo) setPhotos((now) => [...now, { uri: photo.address, base64: photo.base64 }].slice(0, MOST));
  };

  return {
    input,
    setInput,
    photos,
    hasQuestion: hasText || photos.length > 0,
    ask,
    addPhoto,
    removePhoto: (photo: PendingPhoto) => setPhotos((now) => now.filter((other) => other !== photo)),
    emptyTray: useCallback(() => setPhotos([]), []),
    talk,
  };
}

export type Question = ReturnType<typeof useQuestion>;
