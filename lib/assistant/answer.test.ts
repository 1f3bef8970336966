/*
 * Puts questions to the assistant while the host, the network or the phone's own store misbehaves,
 * and checks what the farmer reads in the chat. Faults strike the connection, while entries in
 * host.answers replace the reply itself. The later tests feed readReply and the whole chat with
 * replies of odd shapes, which must neither break the chat nor lose the notes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { answered, askTovo } from '@/dev/askTovo';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { junkFrom } from '@/dev/junk';
import { setOffline } from '@/lib/device/network.node';
import { Refused } from '@/lib/link/failures';
import { deviceKey } from '@/lib/link/phone/deviceKey';
import { write } from '@/lib/store/db';
import { addNote, listNotes } from '@/lib/store/talk/notebook';
import { readReply } from './answer';
import { busySince } from './busy';
import { addMessage, readChat } from './chat';
import { draftLines } from './drafts/draftLines';
import { send } from './send';

freshFarm();
const host = freshHost();

// Runs after a failed test too, so that neither a dead network nor fake timers reach the next one.
afterEach(() => {
  setOffline(false);
  vi.useRealTimers();
});

const MY_END = "Couldn't get an answer just then — that's my end, not your signal. Try me again. ";
const NO_SIGNAL = "No signal out here. I'll be ready when you're back in range.";

// The number in brackets is the status for the support team. A blank answer counts as a refusal
// with status 200, since the host did reply.
test.each<[what: string, befalls: Fault | object, says: string]>([
  ['a connection that is lost', 'reply lost', NO_SIGNAL],
  ["a hotel's own page", 'page', `${MY_END}[200]`],
  ['a host that fails', 'error', `${MY_END}[500]`],
  ['a reply without an answer', { answer: ' ', draft: null }, `${MY_END}[200]`],
  ['a refusal', new Refused(413, { error: 'Too large' }), `${MY_END}[413]`],
])('%s is told as what it is', async (_, befalls, says) => {
  // Fetches the key first, so that the fault meets the question and not the registration.
  await deviceKey();
  if (typeof befalls === 'string') host.fault = () => befalls as Fault;
  else host.answers['/api/tovo'] = befalls;
  expect((await askTovo('Why?')).text).toBe(says);
});

test('what keeps a question on the phone is told too', async () => {
  // Only the registration fails, so the question is never sent. The excuse has to come from the
  // cause inside NotSent.
  host.fault = (_, action) => (action === 'register' ? 'error' : undefined);
  expect((await askTovo('Why?')).text).toBe(`${MY_END}[500]`); // there is signal, and no key
  setOffline(true);
  host.fault = () => 'lost';
  expect((await askTovo('Why?')).text).toBe(NO_SIGNAL);
  // The phone is still offline, yet the excuse follows the error and not the network: the question
  // already fails on the phone's own records, and the error's message takes the place of a status.
  await write((db) => db.run('DROP TABLE treatments'));
  expect((await askTovo('Why?')).text).toBe(`${MY_END}[no such table: treatments]`);
});

test('a question that is never answered ends', async () => {
  await deviceKey();
  // Only the timeouts are faked; the clock and all other timers run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let hasCome = false;
  host.fault = () => ((hasCome = true), 'never');
  await send('Why?', [{ uri: '', base64: 'A'.repeat(800_000) }]);
  // The request must have reached the host before time is moved on, or its timeout might not be
  // running yet.
  await vi.waitUntil(() => hasCome);
  // The wait is the larger of 75 seconds and 30 plus the time to send. With this photo it must end
  // between 74 and 76 seconds.
  await vi.advanceTimersByTimeAsync(74_000);
  expect(busySince.get()).not.toBeNull();
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  await answered();
  expect((await readChat()).at(-1)!.text).toMatch(/^That took too long and I've given up on it\./);
});

test('a refusal keeps its notes and drops its draft', async () => {
  await addNote({ kind: 'goal', text: 'More grass' });
  // Of these notes only the first has both a kind and words. The goal without words must be
  // dropped, or it would take the place of 'More grass'.
  host.answers['/api/tovo'] = new Refused(402, {
    error: 'Your credit balance is too low',
    draft: { kind: 'birth' },
    notes: [
      { kind: 'fact', text: ' The  beck floods ', about: 'field', aboutName: 'Low Field' },
      { kind: 'goal' },
      'moo',
    ],
  });
  const message = await askTovo('Does the beck flood?');
  const [fact, goal] = await listNotes();
  // The host's own error text isn't shown, and the message carries no draft.
  expect(message).toEqual({
    id: expect.stringMatching(/^a\d+$/),
    role: 'assistant',
    text: "I'm not on shift just yet — the office is sorting my wages. Try me again shortly.",
    noted: [{ id: fact!.id, text: 'The beck floods' }],
  });
  expect([fact!.about, fact!.aboutName, goal!.text]).toEqual(['field', 'Low Field', 'More grass']);
});

test('a thousand answers of any shape are kept as they were read, and the chat goes on', async () => {
  const junk = junkFrom(1);
  let drafts = 0;
  for (let i = 0; i < 1000; i++) {
    const { text, draft, notes } = readReply({ answer: junk(), draft: junk(), notes: junk() });
    // Even a reply with no usable answer gets words, from the excuse.
    expect(text).not.toBe('');
    const message = { role: 'assistant', text, ...(draft && { draft }) } as const;
    await write(async (db) => {
      const noted = [];
      for (const note of notes) noted.push(await addNote(note, db));
      await addMessage({ ...message, noted }, db);
    });
    const kept = (await readChat()).at(-1)!;
    // Compares what was read with what comes back from the store, so a draft must survive being
    // stored unchanged.
    expect(kept).toMatchObject(message);
    if (kept.draft && draftLines(kept.id, kept.draft).join('')) drafts++;
  }
  // Guards the test itself: if hardly any junk passed as a draft, draftLines would have gone
  // untried.
  expect(drafts).toBeGreaterThan(100);
  // A function, so that each question draws fresh junk.
  host.answers['/api/tovo'] = () => ({ answer: junk(), draft: junk(), notes: junk() });
  for (let i = 0; i < 10; i++) expect((await askTovo('Moo?')).text).toMatch(/./);
  // With all that junk in the chat before it, a plain question must still get its plain answer.
  host.answers['/api/tovo'] = { answer: 'Yes.' };
  expect((await askTovo('Is it?')).text).toBe('Yes.');
});
