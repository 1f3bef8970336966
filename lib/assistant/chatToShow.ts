import { listNotes } from '@/lib/store/talk/notebook';
import { readChat, type ChatMessage } from './chat';

/** The talk as its screen shows it: a note that isn't in the notebook any more is struck out, whoever took it out. */
export async function readChatToShow(): Promise<ChatMessage[]> {
  const chat = await readChat();
  const notebook = await listNotes().catch(() => null); // the talk goes on without it
  return chat.map((message) => ({
    ...message,
    noted: message.noted?.map((note) => ({ ...note, gone: notebook?.every(({ id }) => id !== note.id) })),
  }));
}
