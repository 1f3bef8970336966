/*
 * Hands recordings to `transcribe` while the host answers, refuses or can't be reached, then looks
 * in the places where the outcome shows: the words given back, what the assistant says in the
 * chat, and the queue of voice notes. A recording that was answered, or refused with a reason
 * worth telling, is done with. One that met no signal or a refusal that says nothing of the
 * recording is queued, to be heard later. The recording is written anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { build } from '@/lib/device/build';
import { inCache, inDocuments, listFolder, readText, writeText } from '@/lib/device/files';
import { recogniser } from '@/lib/device/speech.node';
import { Refused } from '@/lib/link/failures';
import { write } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import { pendingVoiceNotes } from '@/lib/store/talk/voiceQueue';
import { busySince, whileBusy } from './busy';
import { readChat } from './chat';
import { transcribe } from './transcribe';

freshFarm();
const host = freshHost();

const uri = () => inCache('recording.m4a');
beforeEach(() => writeText(uri(), 'a voice'));

/**
 * Leaves out the greeting, with which the chat begins.
 */
const said = async () => (await readChat()).slice(1).map(({ text }) => text);
/**
 * Gives a function, so that the refusal is thrown when the host is asked and not while the table
 * of cases is built.
 */
const refuse = (status: number, error?: string) => () => {
  throw new Refused(status, { error });
};
const KEPT = /^No signal out here, so I've kept what you said\./;

test.each([
  ['its words', { text: ' Gate is broken ' }, 'Gate is broken', []],
  ['no words', { text: ' ' }, '', ["I couldn't make that out. Try again, or type it."]],
  ['no words and why', { error: 'That was only wind.' }, '', ['That was only wind.']],
  ['a refusal and why', refuse(500, 'Back in ten minutes.'), '', ['Back in ten minutes.']],
])('a recording is answered with %s, and not kept', async (_, answer, words, messages) => {
  host.answers['/api/transcribe'] = answer;
  expect(await transcribe({ uri: uri(), ms: 900 })).toBe(words);
  // Whatever the answer was, nothing is queued and the assistant isn't left busy.
  expect([await said(), await pendingVoiceNotes(), busySince.get()]).toEqual([messages, [], null]);
});

// The first two never get an answer from the host; for the others `fault` is undefined and the
// host itself refuses. The reasons given with 429 and 401 aren't shown: the chat says that the
// recording was kept, unlike the 500 with a reason above.
test.each([
  ['no signal', 'lost', {}],
  ['the page of a hotel’s Wi-Fi', 'page', {}],
  ['a refusal without a word', undefined, refuse(503)],
  ['too many questions', undefined, refuse(429, 'Too many requests')],
  ['a phone that isn’t known', undefined, refuse(401, 'Unknown phone')],
] as const)('a recording that meets %s is kept', async (_, fault, answer) => {
  host.fault = (path) => (path === '/api/transcribe' ? fault : undefined);
  host.answers['/api/transcribe'] = answer;
  expect(await transcribe({ uri: uri(), ms: 900 })).toBe('');
  const [note] = await pendingVoiceNotes();
  expect(note!.uri).toMatch(/\/voice-\d+\.m4a$/);
  // The queued note has a file of its own among the documents, so it doesn't depend on the
  // recording in the cache.
  expect([await readText(note!.uri), await said()]).toEqual(['a voice', [expect.stringMatching(KEPT)]]);
});

test.each([
  ['iOS', 'Open TestFlight, install the update'],
  ['Android', 'Install the update'],
])('an old build on %s is told how to get a new one', async (osFamily, how) => {
  Object.assign(build, { osFamily });
  // Stands for a build that can't recognise speech by itself. The host's refusal has a reason too,
  // but the chat tells how to update instead.
  recogniser.isInstalled = false;
  host.answers['/api/transcribe'] = refuse(500, 'Too old');
  await transcribe({ uri: uri(), ms: 900 });
  // The tests share this one object, so it is put back for those that follow.
  recogniser.isInstalled = true;
  expect(await said()).toEqual([
    `This phone has an older Tavrel. ${how}, then the mic works on the phone itself. Till then, tap the microphone on your keyboard.`,
  ]);
});

test('one that can’t be queued is given up, and leaves no file behind', async () => {
  host.fault = () => 'lost';
  // Makes each insert into the queue fail, so the recording can be neither heard nor kept.
  await write((db) =>
    db.run("CREATE TRIGGER full BEFORE INSERT ON voice_queue BEGIN SELECT RAISE(ABORT, 'full'); END"),
  );
  expect(await transcribe({ uri: uri(), ms: 900 })).toBe('');
  expect(await said()).toEqual([expect.stringMatching(/^No signal, and I couldn't hold on to that one\./)]);
  // Any copy made for the queue must be gone again, as no note would ever point to it.
  expect(await listFolder(inDocuments())).not.toContainEqual(expect.stringMatching(/^voice/));
});

test.each([
  ['that the phone has left meanwhile', 'HILL', 'VALE', 0],
  ['that got its code meanwhile', '', 'HILL', 1],
])('a recording about a farm %s becomes a note of no other one', async (_, then, now, kept) => {
  await setMeta('farmCode', then);
  // A refusal of this kind would normally queue the recording, so an empty queue can only come
  // from the change of farm.
  host.answers['/api/transcribe'] = refuse(429);
  const { asked, answer } = holdAnswer(host, '/api/transcribe');
  const heard = transcribe({ uri: uri(), ms: 900 });
  await asked;
  // Changed while the recording is with the host: from HILL to VALE it is dropped, as it would
  // land among another farm's notes.
  await setMeta('farmCode', now);
  answer();
  await heard;
  expect(await pendingVoiceNotes()).toHaveLength(kept);
});

test('what is too short or has no file goes nowhere', async () => {
  host.answers['/api/transcribe'] = { text: 'Never heard' };
  // One millisecond short of the 900 that the other tests use, which are enough.
  expect(await transcribe({ uri: uri(), ms: 899 })).toBe('');
  expect(await transcribe({ uri: null, ms: 900 })).toBe('');
  expect(await said()).toEqual([
    'Too quick for me to hear. Tap the mic, talk, then tap it again to stop.',
    "That didn't record. Tap the mic, say your piece, then tap it again.",
  ]);
});

test('a recording beside a question leaves the assistant busy with the question', async () => {
  let answer = () => {};
  const question = whileBusy(() => new Promise<void>((answered) => (answer = answered)));
  const since = busySince.get();
  await transcribe({ uri: uri(), ms: 900 });
  // The very same start time, not just any: a recording that set its own and cleared it would make
  // the question look done.
  expect([since, busySince.get()]).toEqual([expect.any(Number), since]);
  answer();
  await question;
  expect(busySince.get()).toBeNull();
});
