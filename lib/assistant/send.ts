import { tell } from '@/lib/device/dialogs';
import { write } from '@/lib/store/db';
import { id } from '@/lib/store/ids';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { addNote } from '@/lib/store/talk/notebook';
import { answerTo, type Answer } from './answer';
import { busySince, whileBusy } from './busy';
import { addMessage, readChat, say, type Noted } from './chat';
import type { PendingPhoto } from './question';

export type { AskTovo, PendingPhoto, TovoQuestion, TovoReply } from './question';

/** The most that a question's photos may come to, in characters. */
const MOST_PHOTOS = 3_400_000;

/**
 * Asks the assistant, with up to three photos. It gives true once the question stands in the talk, where the answer then
 * comes by itself; and false if the question wasn't taken, so that what was typed stays. It fails as any save does.
 */
export async function send(text: string, photos: readonly PendingPhoto[]): Promise<boolean> {
  const words = text.trim();
  if ((!words && !photos.length) || busySince.get() !== null) return false;
  if (photos.reduce((sum, { base64 }) => sum + base64.length, 0) > MOST_PHOTOS) {
    await say('Those photos are too big to send together. Send them one at a time.');
    return false;
  }
  const asking = addQuestion(words, photos);
  whileBusy(async () => {
    const { asked, before } = await asking;
    await addAnswer(asked, await answerTo(words, photos, before));
  }).catch(() => {}); // who asked is told
  await asking;
  return true;
}

const addQuestion = (text: string, photos: readonly PendingPhoto[]) =>
  write(async (db) => {
    const asked = id();
    const before = await readChat(db);
    await addMessage({ role: 'user', text, ...(photos.length && { images: photos.map(({ uri }) => uri) }) }, db);
    await setMeta('tovoAsked', asked, db);
    return { asked, before };
  });

/** Where the phone can't keep the answer, the farmer reads it all the same. */
const addAnswer = (asked: string, answer: Answer) =>
  keep(asked, answer)
    .catch(() => keep(asked, { ...answer, notes: [] }))
    .catch(() => void tell("Tovo's answer couldn't be kept", answer.text));

/** The phone may have left the farm that the question was about, or been wiped: then nobody there asked. */
const keep = (asked: string, { text, draft, notes }: Answer) =>
  write(async (db) => {
    if ((await meta('tovoAsked', db)) !== asked) return;
    await removeMeta('tovoAsked', db);
    const noted: Noted[] = [];
    for (const note of notes) {
      const { id, text } = await addNote(note, db);
      noted.push({ id, text });
    }
    await addMessage({ role: 'assistant', text, ...(draft && { draft }), ...(noted.length && { noted }) }, db);
  });
