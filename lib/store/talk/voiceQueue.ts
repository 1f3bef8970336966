import { todayIso } from '@/lib/base/days';
import { save, select, write, type Db } from '@/lib/store/db';
import { addEvent } from '@/lib/store/herd/events';
import { id, nowIso } from '@/lib/store/ids';
import { insert } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type VoiceNoteRecord = Row<'voice_queue'>;

/** Keeps a recording until there is signal to turn it into words. */
export const queueVoiceNote = (uri: string, open?: Db) =>
  save(async (db) => {
    await insert(db, 'voice_queue', { id: id(), uri, spokenAt: todayIso(), tries: 0, createdAt: nowIso() });
  }, open);

export const pendingVoiceNotes = (open?: Db) =>
  select<VoiceNoteRecord>(open, 'SELECT * FROM voice_queue ORDER BY createdAt, rowid');

export const bumpVoiceTries = (noteId: string, open?: Db) =>
  write((db) => db.run('UPDATE voice_queue SET tries = tries + 1 WHERE id = ?', noteId), open);

/** Takes a recording off the queue; its file is the caller's to delete. */
export const dropVoiceNote = (noteId: string, open?: Db) =>
  write((db) => db.run('DELETE FROM voice_queue WHERE id = ?', noteId), open);

/** Puts a voice note's words in the farm's history, on the day they were spoken. */
export const saveTranscribedNote = (day: string, text: string, open?: Db) =>
  save(async (db) => {
    await addEvent(db, { animalId: null, type: 'note', happenedAt: day, details: text });
  }, open);
