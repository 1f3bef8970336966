/*
 * Checks the chat through its own reads and writes: which messages stay and in what order, that
 * their ids differ, and that `gone` follows the notebook.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { write } from '@/lib/store/db';
import { addNote, forgetNote } from '@/lib/store/talk/notebook';
import { addMessage, changeMessage, GREETING, readChat, readChatToShow, say } from './chat';

freshFarm();

test('the last forty messages are kept, each known from every other', async () => {
  expect(await readChat()).toEqual([GREETING]);
  // Started together, these may fall in the same millisecond, where newId has to count on to a
  // free one. The first is saved behind the greeting, which makes forty-one messages, so the
  // greeting drops out.
  await Promise.all(Array.from({ length: 40 }, (_, i) => say(`${i}`)));
  const chat = await readChat();
  expect(chat.map(({ text }) => text)).toEqual(Array.from({ length: 40 }, (_, i) => `${i}`));
  expect(new Set(chat.map(({ id }) => id)).size).toBe(40);
  await changeMessage(chat[7]!.id, (message) => ({ ...message, draftDone: true }));
  expect((await readChat()).filter(({ draftDone }) => draftDone)).toEqual([{ ...chat[7], draftDone: true }]);
});

test('a note is struck out in the chat once it has left the notebook, and not where that can’t be read', async () => {
  const [beck, gate] = [await addNote({ kind: 'fact', text: 'Beck' }), await addNote({ kind: 'fact', text: 'Gate' })];
  await addMessage({ role: 'assistant', text: 'Written down.', noted: [beck, gate] });
  const gone = async () => (await readChatToShow()).at(-1)!.noted!.flatMap(({ text, gone }) => (gone ? text : []));
  expect(await gone()).toEqual([]);
  await forgetNote(beck.id);
  expect(await gone()).toEqual(['Beck']);
  // Without its table the notebook can't be read, so `gone` is undefined and even Beck is no
  // longer struck out.
  await write((db) => db.run('DROP TABLE tovo_notes'));
  expect(await gone()).toEqual([]);
});
