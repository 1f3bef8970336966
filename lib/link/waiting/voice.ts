import { asTyped } from '@/lib/base/json';
import { deleteFile, readBase64 } from '@/lib/device/files';
import { ask } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import { oneByOne } from '@/lib/link/oneByOne';
import { write } from '@/lib/store/db';
import {
  bumpVoiceTries,
  dropVoiceNote,
  pendingVoiceNotes,
  saveTranscribedNote,
  type VoiceNoteRecord,
} from '@/lib/store/talk/voiceQueue';

export type Transcribe = { ask: { audioBase64: string; mimeType: 'audio/m4a' }; reply: { text?: string } };

/** Has the service host turn a recording into words. */
export const askForWords = async (uri: string) =>
  ask<Transcribe>('/api/transcribe', { audioBase64: await readBase64(uri), mimeType: 'audio/m4a' });

const TRIES = 4;
const UNHEARD = 'Voice note recorded — could not be made out.';

/** Has the recordings that were made without signal turned into farm notes; gives how many were. */
export const flushVoiceQueue = oneByOne(async () => {
  let count = 0;
  // A recording that can't be read or sent now stays as it is, and the next one follows.
  for (const note of await pendingVoiceNotes()) if (await transcribe(note).catch(() => false)) count++;
  return count;
});

async function transcribe(note: VoiceNoteRecord) {
  const reply = await askForWords(note.uri).catch((error) => {
    if (!(error instanceof Refused) || isOutage(error.status)) throw error;
  });
  const text = asTyped(reply?.text);
  if (text) await finish(note, text);
  else if (note.tries + 1 >= TRIES) await finish(note, UNHEARD);
  else await bumpVoiceTries(note.id);
  return text !== '';
}

/** The service host, or the phone's right to ask it, was missing: that says nothing of the recording. */
const isOutage = (status: number) => [401, 408, 429].includes(status) || status >= 500;

/** The note goes in and the recording off the queue in one save, so that neither is ever lost or there twice. */
async function finish({ id, uri, spokenAt }: VoiceNoteRecord, text: string) {
  await write(async (db) => {
    if (await dropVoiceNote(id, db)) await saveTranscribedNote(spokenAt, text, db);
  });
  await deleteFile(uri).catch(() => {});
}
