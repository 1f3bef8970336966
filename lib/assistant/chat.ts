import { asTyped, listOf, membersOf } from '@/lib/base/json';
import { save, write, type Db } from '@/lib/store/db';
import { addNote, forgetNote, goalNote, listNotes } from '@/lib/store/talk/notebook';
import { loadTovoChat, saveTovoChat } from '@/lib/store/talk/tovoChat';
import { readDraft, type ChatDraft } from './drafts/draft';

/** One message of the chat with the assistant. */
export type ChatMessage = {
  id: string;
  /** The farmer or the assistant. */
  role: 'user' | 'assistant';
  /** Empty where photos alone were sent. */
  text: string;
  /** Where the photos are that went along. */
  images?: string[];
  draft?: ChatDraft;
  /** The draft was saved or opened. */
  draftDone?: boolean;
  /** It was opened in its form, to be checked and saved there. */
  draftOpened?: boolean;
  noted?: Noted[];
};

/** What the assistant wrote into his notebook with an answer; `readChatToShow` finds out whether it is `gone` again. */
export type Noted = {
  id: string;
  text: string;
  /** The season's goal whose place it took. */
  before?: string;
  gone?: boolean;
};

export const GREETING: ChatMessage = {
  id: 'hello',
  role: 'assistant',
  text: "Morning. Ask me about your stock, your medicine book or your money — I answer from this farm's records, nothing else.",
};

/** The chat so far, the oldest message first. Every one begins with the greeting. */
export async function readChat(open?: Db): Promise<ChatMessage[]> {
  const kept = (await loadTovoChat<unknown>(open)) ?? [];
  const messages = kept.flatMap(readMessage);
  return messages.length ? messages : [GREETING];
}

/** The same as its screen shows it: a note that isn't in the notebook any more is struck out, whoever took it out. */
export async function readChatToShow(): Promise<ChatMessage[]> {
  const chat = await readChat();
  const notebook = await listNotes().catch(() => null); // the chat goes on without it
  return chat.map((message) => ({
    ...message,
    noted: message.noted?.map((note) => ({ ...note, gone: notebook?.every(({ id }) => id !== note.id) })),
  }));
}

/** Takes a note out of the notebook again, and puts back the goal that it had taken the place of. */
export const undoNote = ({ id, before }: Noted) =>
  save(async (db) => {
    const isGoal = (await goalNote(db))?.id === id;
    await forgetNote(id, db);
    if (before && isGoal) await addNote({ kind: 'goal', text: before }, db);
  });

/** Adds a message to the chat as it stands now. */
export const addMessage = (message: Omit<ChatMessage, 'id'>, open?: Db) =>
  write(async (db) => {
    const messages = await readChat(db);
    await saveTovoChat([...messages, { id: newId(message.role, messages), ...message }], db);
  }, open);

/** Has the assistant say something of the app's own. */
export const say = (text: string, open?: Db) => addMessage({ role: 'assistant', text }, open);

export const changeMessage = (messageId: string, change: (message: ChatMessage) => ChatMessage, open?: Db) =>
  write(async (db) => {
    const messages = await readChat(db);
    await saveTovoChat(
      messages.map((message) => (message.id === messageId ? change(message) : message)),
      db,
    );
  }, open);

/** The time, or the next one that is free: two messages may come in the same millisecond. */
function newId(role: ChatMessage['role'], messages: readonly ChatMessage[]) {
  const letter = role === 'user' ? 'u' : 'a';
  let time = Date.now();
  while (messages.some(({ id }) => id === letter + time)) time++;
  return letter + time;
}

/** Reads a kept message, whatever its shape; what is none is left out. */
function readMessage(value: unknown): ChatMessage[] {
  const { id, role, text, images, draft, draftDone, draftOpened, noted } = membersOf<ChatMessage>(value);
  if (!asTyped(id) || (role !== 'user' && role !== 'assistant')) return [];
  const pictures = listOf(images).map(asTyped).filter(Boolean);
  const read = readDraft(draft);
  const notes = listOf(noted).flatMap(readNoted);
  return [
    {
      id: asTyped(id),
      role,
      text: asTyped(text),
      ...(pictures.length > 0 && { images: pictures }),
      ...(read && { draft: read }),
      ...(draftDone === true && { draftDone }),
      ...(draftOpened === true && { draftOpened }),
      ...(notes.length > 0 && { noted: notes }),
    },
  ];
}

function readNoted(value: unknown): Noted[] {
  const { id, text, before } = membersOf<Noted>(value);
  if (!asTyped(id)) return [];
  return [{ id: asTyped(id), text: asTyped(text), ...(asTyped(before) && { before: asTyped(before) }) }];
}
