/*
 * Asks questions through `send` against a host that the test plays, and checks what the host is
 * sent, what then stands in the chat and the notebook, and what becomes of an answer whose
 * surroundings changed while it was out. `send` is done once the question is in the chat, so a
 * test waits for `answered` before it looks for the answer. `holdAnswer` splits that wait: `asked`
 * tells that the question has reached the host, and `answer()` lets the reply go, so that
 * something can happen in between.
 */
import { expect, test } from 'vitest';
import { answered, askTovo } from '@/dev/askTovo';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { otherFarm } from '@/dev/otherFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { wipePhone } from '@/lib/account/wipe';
import { asked as told } from '@/lib/device/dialogBox.node';
import { inDocuments, listFolder, readText } from '@/lib/device/files';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import { addNote, listNotes } from '@/lib/store/talk/notebook';
import { clearTovoChat, TOVO_PHOTOS } from '@/lib/store/talk/tovoChat';
import { GREETING, readChat, say, undoNote } from './chat';
import type { TovoQuestion } from './question';
import { endLostQuestion, send } from './send';

freshFarm();
const host = freshHost();

const texts = async () => (await readChat()).map(({ text }) => text);

test('a question takes along its photos and the last six messages, told of theirs', async () => {
  const bodies: TovoQuestion[] = [];
  host.answers['/api/tovo'] = (body) => (bodies.push(body as TovoQuestion), { answer: ' A Limousin. ' });
  const photo = { uri: 'file:///cow.jpg', base64: 'Y293' };
  expect(await askTovo('', [photo, photo])).toMatchObject({ role: 'assistant', text: 'A Limousin.' });
  // With the greeting, the question with the photos and its answer, these make six messages, just
  // what `TURNS` lets through, so the greeting is still in the history below.
  for (const remark of ['One', 'Two', 'Three']) await say(remark);
  await askTovo(' Which bull is it from? ');

  const [first, second] = bodies;
  // The keys are compared as a list, so their order in `questionFor` counts too, and an added key
  // fails here.
  expect(Object.keys(first!)).toEqual(['question', 'farm', 'history', 'images']);
  expect(first).toMatchObject({
    question: 'What can you tell me from this photo?',
    history: [{ role: 'assistant', text: GREETING.text }],
    images: [1, 2].map(() => ({ base64: 'Y293', mediaType: 'image/jpeg' })),
  });
  expect(second!.question).toBe('Which bull is it from?');
  expect(second!.history).toEqual([
    { role: 'assistant', text: GREETING.text },
    { role: 'user', text: '[sent 2 photos]' },
    ...['A Limousin.', 'One', 'Two', 'Three'].map((text) => ({ role: 'assistant', text })),
  ]);
  // The greeting is at 0, so the question with the photos is at 1. Its addresses are those of the
  // kept files, not the one that was handed in.
  const { images = [] } = (await readChat())[1]!;
  expect(await Promise.all(images.map(readText))).toEqual(['cow', 'cow']);
});

test('one question is taken at a time, and no photos that are too big together', async () => {
  host.answers['/api/tovo'] = { answer: 'Yes.' };
  // One character and the rest: of 3,400,001 the larger photo has 3,400,000, which would pass
  // alone, so only the sum can be what is refused.
  const photos = (size: number) => [1, size - 1].map((length) => ({ uri: '', base64: 'A'.repeat(length) }));
  // All three start before any is done. The first makes the assistant busy without awaiting
  // anything after its check, so the second finds it busy; the blank one is turned away without a
  // word in the chat.
  expect(await Promise.all([send('Is it?', []), send('Is it?', []), send('  ', [])])).toEqual([true, false, false]);
  await answered();
  expect(await send('These?', photos(3_400_001))).toBe(false);
  // The size is checked before `keepPhotos` is called, so a refused question leaves no files.
  expect(await listFolder(inDocuments(TOVO_PHOTOS)).catch(() => [])).toEqual([]);
  expect(await texts()).toEqual([
    GREETING.text,
    'Is it?',
    'Yes.',
    'Those photos are too big to send together. Send them one at a time.',
  ]);
  // Exactly the limit is still taken, as only a larger sum is refused.
  expect((await askTovo('These?', photos(3_400_000))).text).toBe('Yes.');
});

test('nothing is asked while the farm’s first records are on their way', async () => {
  await setMeta('arrival', 'coming');
  expect(await send("What's in withdrawal?", [])).toBe(false); // there is nothing yet that could be
  expect(await texts()).toEqual([
    GREETING.text,
    expect.stringMatching(/^Your farm's records aren't all on this phone/),
  ]);
});

test('a question that was out when the app was closed is ended, once, and no other', async () => {
  host.answers['/api/tovo'] = { answer: 'Yes.' };
  const { asked, answer } = holdAnswer(host, '/api/tovo');
  await send('Is it?', []);
  await asked;
  // The question is still out and the assistant busy, so this must leave it alone; otherwise the
  // lost message would stand in the chat in place of "Yes."
  await endLostQuestion();
  answer();
  await answered();
  // An id is left over while nothing is being asked, which is how the phone looks when the app was
  // closed on a question.
  await setMeta('tovoAsked', 'lost');
  // Both calls may read the id, but `keep` looks again within its write and removes it, so the
  // later one finds nothing to end.
  await Promise.all([endLostQuestion(), endLostQuestion()]);
  const lost = 'The app was closed before I could answer. Ask me again.';
  expect(await texts()).toEqual([GREETING.text, 'Is it?', 'Yes.', lost]);
});

// `keep` writes an answer only while `tovoAsked` still holds its question's id. A cleared chat and
// a first backup leave that id in place, so the answer and its note arrive; after a change of farm
// or a wipe neither does.
test.each<[meanwhile: string, happens: () => Promise<unknown>, chat: string[], notes: number]>([
  ['a new chat was begun', clearTovoChat, [GREETING.text, 'Yes.'], 1],
  ['the farm got its first backup', () => createFarmBackup('Hill Farm'), [GREETING.text, 'Is it?', 'Yes.'], 1],
  ['the phone went to another farm', () => joinFarm(otherFarm(host).joinCode), [GREETING.text], 0],
  ['the phone was wiped', wipePhone, [GREETING.text], 0],
])('the answer finds its farm where %s meanwhile', async (meanwhile, happens, chat, notes) => {
  // The phone needs a farm of its own to leave. The row is picked by its name, so renaming it
  // would skip this step.
  if (meanwhile.includes('another farm')) await createFarmBackup('Hill Farm');
  host.answers['/api/tovo'] = { answer: 'Yes.', notes: [{ kind: 'fact', text: 'It is' }] };
  const { asked, answer } = holdAnswer(host, '/api/tovo');
  await send('Is it?', []);
  await asked;
  await happens();
  answer();
  await answered();
  expect(await texts()).toEqual(chat);
  expect((await listNotes()).length).toBe(notes);
});

test('an answer that cannot be kept is read all the same, and one whose notes cannot is kept', async () => {
  host.answers['/api/tovo'] = { answer: 'Yes.', notes: [{ kind: 'fact', text: 'It is' }] };
  const lose = (table: string) => write((db) => db.run(`ALTER TABLE ${table} RENAME TO lost_${table}`));
  // Adding the note now fails and undoes the whole write; `addAnswer` then tries again without
  // notes, which is why the message below has no `noted`.
  await lose('tovo_notes');
  expect(await askTovo('Is it?')).toEqual({ id: expect.any(String), role: 'assistant', text: 'Yes.' });
  const { asked, answer } = holdAnswer(host, '/api/tovo');
  await send('Is it?', []);
  await asked;
  // Only once the question is out, since `addQuestion` needs this table itself. Without it both
  // tries of `keep` fail, and the dialog is the last place left for the answer.
  await lose('meta');
  answer();
  await answered();
  expect(told.at(-1)).toMatchObject({ title: "Tovo's answer couldn't be kept", message: 'Yes.' });
});

test('a goal that he misheard gives its place back to the farmer’s own', async () => {
  await addNote({ kind: 'goal', text: 'More grass' });
  host.answers['/api/tovo'] = { answer: 'Noted.', notes: [{ kind: 'goal', text: 'More glass' }] };
  // The note in the message carries the goal it replaced as `before`, read by `keep` ahead of
  // adding the new one. That is what `undoNote` can put back.
  const [noted] = (await askTovo('Our goal is more grass')).noted!;
  await wholeOrNot(() => undoNote(noted!));
  // The same note is already undone, so this must neither take away the restored goal nor add it
  // twice.
  await undoNote(noted!); // by a second tap
  expect(await listNotes()).toMatchObject([{ kind: 'goal', text: 'More grass' }]);
});
