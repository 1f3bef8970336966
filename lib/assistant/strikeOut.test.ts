/*
 * Strikes out one of two notes that a message points at, and checks the notebook and the talk
 * together, since the two must change as one.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addNote, listNotes } from '@/lib/store/talk/notebook';
import { addMessage, readChat } from './chat';
import { strikeOut } from './strikeOut';

freshFarm();

test('a note is taken out of the notebook and marked in the talk, or neither', async () => {
  const [beck, gate] = [await addNote({ kind: 'fact', text: 'Beck' }), await addNote({ kind: 'fact', text: 'Gate' })];
  await addMessage({ role: 'assistant', text: 'Written down.', noted: [beck, gate] });
  const { id } = (await readChat()).at(-1)!;
  await wholeOrNot(() => strikeOut(id, beck.id));
  expect(await listNotes()).toEqual([gate]);
  // The struck note keeps its place and its text and only gains `gone`; the other is untouched.
  expect((await readChat()).at(-1)!.noted).toEqual([
    { id: beck.id, text: 'Beck', gone: true },
    { id: gate.id, text: 'Gate' },
  ]);
});
