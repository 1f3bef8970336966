import { fmtCount } from '@/lib/base/format';
import type { ChatMessage } from './chat';
import type { ChatDraft } from './drafts/draft';
import type { PendingPhoto } from './photos';
import { farmSnapshot, type FarmSnapshot } from './snapshot';

export type TovoQuestion = {
  question: string;
  farm: FarmSnapshot;
  /** What was said before the question, the oldest first. */
  history: Pick<ChatMessage, 'role' | 'text'>[];
  images: { base64: string; mediaType: 'image/jpeg' }[];
};

export type TovoReply = {
  answer?: string;
  /** A record to propose to the farmer. */
  draft?: ChatDraft;
  /** What the assistant wants to remember of this chat. */
  notes?: { kind: string; text: string; about?: string; aboutName?: string }[];
};

export type AskTovo = { ask: TovoQuestion; reply: TovoReply };

/** How many messages of the chat go along with a question. */
const TURNS = 6;

/** What the service host is asked: the question with the farm's records, and the end of the chat before it. */
export const questionFor = async (
  text: string,
  photos: readonly PendingPhoto[],
  before: readonly ChatMessage[],
): Promise<TovoQuestion> => ({
  question: text || 'What can you tell me from this photo?',
  farm: await farmSnapshot(),
  history: before.slice(-TURNS).map(turn),
  images: photos.map(({ base64 }) => ({ base64, mediaType: 'image/jpeg' })),
});

/** A message without its photos, but with word of them. */
const turn = ({ role, text, images }: ChatMessage) => ({
  role,
  text: images ? `${text} [sent ${fmtCount(images.length, 'photo')}]`.trim() : text,
});
