import { tell } from '@/lib/device/dialogs';
import { arrival } from '@/lib/store/arrival';
import { write } from '@/lib/store/db';
import { id } from '@/lib/store/ids';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { addNote, goalNote } from '@/lib/store/talk/notebook';
import { answerTo, type Answer } from './answer';
import { busySince, whileBusy } from './busy';
import { addMessage, readChat, say, type Noted } from './chat';
import { keepPhotos, type PendingPhoto } from './photos';

/** The most that a question's photos may come to, in characters. */
const MOST_PHOTOS = 3_400_000;
const TOO_BIG = 'Those photos are too big to send together. Send them one at a time.';

/** Out of half a medicine book he would call animals clear that aren't. */
const TOO_EARLY =
  "Your farm's records aren't all on this phone yet, so I'd only be guessing. Ask me again once they're in.";

/**
 * Asks the assistant, with up to three photos. It gives true once the question stands in the chat, where the answer then
 * comes by itself; and false if the question wasn't taken, so that what was typed stays. It fails as any save does.
 */
export async function send(text: string, photos: readonly PendingPhoto[]): Promise<boolean> {
  const words = text.trim();
  const size = photos.reduce((sum, { base64 }) => sum + base64.length, 0);
  const refusal = (await arrival()) ? TOO_EARLY : size > MOST_PHOTOS ? TOO_BIG : null;
  // Nothing is awaited between this and `whileBusy`, or two taps would ask twice.
  if ((!words && !photos.length) || busySince.get() !== null) return false;
  if (refusal) {
    await say(refusal);
    return false;
  }
  const asking = keepPhotos(photos).then((kept) => addQuestion(words, kept));
  whileBusy(async () => {
    const { asked, before } = await asking;
    await addAnswer(asked, await answerTo(words, photos, before));
  }).catch(() => {}); // who asked is told
  await asking;
  return true;
}

/** Says that no answer will come to a question that was out when the app was closed: the farmer would wait for it. */
export async function endLostQuestion() {
  const asked = await meta('tovoAsked');
  if (asked && busySince.get() === null)
    await keep(asked, { text: 'The app was closed before I could answer. Ask me again.', notes: [] });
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
      const goal = note.kind === 'goal' ? await goalNote(db) : null;
      const kept = await addNote(note, db);
      noted.push({ id: kept.id, text: kept.text, ...(goal && { before: goal.text }) });
    }
    await addMessage({ role: 'assistant', text, ...(draft && { draft }), ...(noted.length && { noted }) }, db);
  });
