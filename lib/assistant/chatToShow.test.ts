/*
 * Follows two noted facts through readChatToShow, which works out `gone` afresh at each reading by
 * comparing the message's notes with the notebook.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { write } from '@/lib/store/db';
import { addNote, forgetNote } from '@/lib/store/talk/notebook';
import { addMessage } from './chat';
import { readChatToShow } from './chatToShow';

freshFarm();

test('a note is struck out in the talk once it has left the notebook, and not where that can’t be read', async () => {
  const [beck, gate] = [await addNote({ kind: 'fact', text: 'Beck' }), await addNote({ kind: 'fact', text: 'Gate' })];
  await addMessage({ role: 'assistant', text: 'Written down.', noted: [beck, gate] });
  const gone = async () => (await readChatToShow()).at(-1)!.noted!.flatMap(({ text, gone }) => (gone ? text : []));
  expect(await gone()).toEqual([]);
  await forgetNote(beck.id);
  expect(await gone()).toEqual(['Beck']);
  // Makes listNotes fail: the chat must still be read, with no note struck out, rather than with
  // both taken for forgotten.
  await write((db) => db.run('DROP TABLE tovo_notes'));
  expect(await gone()).toEqual([]);
});
