import { save, type Db } from '@/lib/store/db';
import { forgetNote } from '@/lib/store/talk/notebook';
import { changeMessage } from './chat';

/** Takes back a note that an answer left in the notebook; the talk goes on to show that it was there. */
export const strikeOut = (messageId: string, noteId: string, open?: Db) =>
  save(async (db) => {
    await forgetNote(noteId, db);
    await changeMessage(
      messageId,
      (message) => ({
        ...message,
        noted: message.noted?.map((note) => (note.id === noteId ? { ...note, gone: true } : note)),
      }),
      db,
    );
  }, open);
