import type { ChatMessage } from './chat';
import type { ChatDraft } from './draft';
import type { FarmSnapshot } from './snapshot';

/** A photo that goes with the next question. */
export type PendingPhoto = {
  /** Where it lies on this phone. */
  uri: string;
  /** The picture, as a JPEG. */
  base64: string;
};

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
  /** What the assistant wants to remember of this talk; `about` as "farm" or "animal", with its name. */
  notes?: { kind: string; text: string; about?: string; aboutName?: string }[];
};

export type AskTovo = { ask: TovoQuestion; reply: TovoReply };
