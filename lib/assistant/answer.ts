import { asTyped, isObject } from '@/lib/base/json';
import { ask } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import { secondsToSend } from '@/lib/link/request';
import type { NewNote, NotebookKind } from '@/lib/store/talk/notebook';
import { answerLocally } from './answers/answerLocally';
import type { ChatMessage } from './chat';
import { readDraft, type ChatDraft } from './draft';
import { excuse } from './excuse';
import { questionFor, type AskTovo, type PendingPhoto } from './question';

/** What the assistant has to say to a question, and what is to go into his notebook. */
export type Answer = { text: string; draft?: ChatDraft; notes: NewNote[] };

/** How many seconds his answer is waited for: more than usual where a weak signal has a big farm's records to send. */
const patience = (size: number) => Math.max(75, 30 + secondsToSend(size));

/** Answers from the phone's own records where they are enough, else by the service host. It never fails: it says why. */
export async function answerTo(
  text: string,
  photos: readonly PendingPhoto[],
  before: readonly ChatMessage[],
): Promise<Answer> {
  const known = photos.length ? null : await answerLocally(text).catch(() => null);
  if (known) return { text: known.text, notes: [] };
  try {
    const question = await questionFor(text, photos, before);
    const reply = await ask<AskTovo>('/api/tovo', question, { seconds: patience });
    return {
      text: asTyped(reply.answer) || excuse(new Refused(200, reply)),
      draft: readDraft(reply.draft),
      notes: readNotes(reply.notes),
    };
  } catch (error) {
    return { text: excuse(error), notes: error instanceof Refused ? readNotes(error.reply.notes) : [] };
  }
}

/** Notes of any shape. One without words says nothing, and would take the place of the season's goal. */
const readNotes = (notes: unknown): NewNote[] =>
  (Array.isArray(notes) ? notes : []).flatMap((value) => {
    const note = (isObject(value) ? value : {}) as Record<string, unknown>;
    const [kind, text] = [asTyped(note.kind) as NotebookKind, asTyped(note.text)];
    if (!kind || !text) return [];
    return [{ kind, text, about: asTyped(note.about) || null, aboutName: asTyped(note.aboutName) || null }];
  });
