import { asTyped, listOf, membersOf } from '@/lib/base/json';
import { ask } from '@/lib/link/ask';
import { isOffline, isRefusedAs, NoAnswer, NotSent, Refused } from '@/lib/link/failures';
import { secondsToSend } from '@/lib/link/request';
import type { NewNote, NotebookKind } from '@/lib/store/talk/notebook';
import type { ChatMessage } from './chat';
import { readDraft, type ChatDraft } from './drafts/draft';
import { answerLocally } from './local/answerLocally';
import type { PendingPhoto } from './photos';
import { questionFor, type AskTovo, type TovoReply } from './question';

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
    return readReply(await ask<AskTovo>('/api/tovo', question, { seconds: patience }));
  } catch (error) {
    return { text: excuse(error), notes: error instanceof Refused ? readNotes(error.reply.notes) : [] };
  }
}

/** Reads what the service host answered, whatever its shape. */
export const readReply = (reply: { [Key in keyof TovoReply]?: unknown }): Answer => ({
  text: asTyped(reply.answer) || excuse(new Refused(200, reply)),
  draft: readDraft(reply.draft),
  notes: readNotes(reply.notes),
});

/** Notes of any shape. One without words says nothing, and would take the place of the season's goal. */
const readNotes = (notes: unknown): NewNote[] =>
  listOf(notes).flatMap((value) => {
    const { kind, text, about, aboutName } = membersOf<NewNote>(value);
    if (!asTyped(kind) || !asTyped(text)) return [];
    const subject = { about: asTyped(about) || null, aboutName: asTyped(aboutName) || null };
    return [{ kind: asTyped(kind) as NotebookKind, text: asTyped(text), ...subject }];
  });

const NO_SIGNAL = "No signal out here. I'll be ready when you're back in range.";
const TOO_LONG = "That took too long and I've given up on it. Ask me again — it's usually quick.";
const OFF_SHIFT = "I'm not on shift just yet — the office is sorting my wages. Try me again shortly.";

/** What the assistant says where a question failed. */
function excuse(error: unknown): string {
  // A phone with the best signal can lack the key to ask with.
  const why = (error instanceof NotSent && error.cause) || error;
  if (isOffline(why)) return NO_SIGNAL;
  if (why instanceof NoAnswer && why.isLate) return TOO_LONG;
  if (isRefusedAs(why, 'credit')) return OFF_SHIFT;
  return `Couldn't get an answer just then — that's my end, not your signal. Try me again. [${briefly(why)}]`;
}

/** For the support team, whom the farmer may read it to. */
function briefly(error: unknown) {
  if (error instanceof Refused || (error instanceof NoAnswer && error.status)) return error.status;
  return ((error instanceof Error && error.message) || String(error)).slice(0, 60);
}
