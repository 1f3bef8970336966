/*
 * Queues recordings as small text files, flushes them against a test host, and reads back the farm
 * notes, the tries and the files. A recording whose file is there leaves the queue only with a
 * note in its place: its words, or the sentence for one that couldn't be made out.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { fileSize, inDocuments, writeText } from '@/lib/device/files';
import { select } from '@/lib/store/db';
import { pendingVoiceNotes, queueVoiceNote } from '@/lib/store/talk/voiceQueue';
import { flushVoiceQueue } from './voice';

freshFarm();
const host = freshHost();

const notes = () => select<{ details: string }>(undefined, 'SELECT details, happenedAt, animalId FROM events');
const tries = async () => (await pendingVoiceNotes()).map((note) => note.tries);

async function speak(name: string) {
  const uri = inDocuments(name);
  await writeText(uri, 'sound');
  await queueVoiceNote(uri);
  return uri;
}

test('a recording becomes a farm note once, also when two flushes meet; one whose file is gone waits', async () => {
  // No file is written for this one, so reading it fails before the host is asked, and its tries
  // stay at 0.
  await queueVoiceNote(inDocuments('gone.m4a'));
  const uri = await speak('voice-1.m4a');
  host.answers['/api/transcribe'] = { text: ' Gate is broken ' };
  await Promise.all([flushVoiceQueue(), flushVoiceQueue()]);
  expect(await notes()).toEqual([
    { details: 'Gate is broken', happenedAt: new Date().toISOString().slice(0, 10), animalId: null },
  ]);
  expect([await tries(), await fileSize(uri)]).toEqual([[0], null]);
});

test('an outage is no try, however often; four answers without words end in a note that says so', async () => {
  const uri = await speak('voice-2.m4a');
  // Five outages, one more than the four tries that would end the recording if they counted.
  for (const fault of ['error', 'lost', 'error', 'lost', 'error'] as const) {
    host.fault = (path) => (path === '/api/transcribe' ? fault : undefined);
    expect(await flushVoiceQueue()).toBe(0);
  }
  // "sound" is five bytes long, so the 5 shows that the file is still there and whole.
  expect([await tries(), await fileSize(uri)]).toEqual([[0], 5]);

  host.fault = () => undefined;
  host.answers['/api/transcribe'] = { text: '  ' };
  for (const count of [1, 2, 3]) {
    await flushVoiceQueue();
    expect(await tries()).toEqual([count]);
  }
  // With 3 tries noted, 3 + 1 reaches the limit of 4.
  await flushVoiceQueue();
  expect(await notes()).toMatchObject([{ details: 'Voice note recorded — could not be made out.' }]);
  expect([await tries(), await fileSize(uri)]).toEqual([[], null]);
});
