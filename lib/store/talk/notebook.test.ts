/*
 * Checks the notebook of goals, corrections and facts, and the saved chat, by writing through
 * their stores and reading back. Notes come in by hand or from a pull, and go out as one goal with
 * a capped list of notes. The chat is capped as well, and keeps its newest messages.
 */
import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { select } from '@/lib/store/db';
import { setMetaText } from '@/lib/store/meta';
import { addNote, applyNotesFromPull, goalNote, listNotes, notebookForTovo } from './notebook';
import { loadTovoChat, saveTovoChat } from './tovoChat';

freshFarm();

test('a new goal takes the place of the old one, in one save', async () => {
  const old = await addNote({ kind: 'goal', text: ' More\n  grass ' });
  expect(old.text).toBe('More grass');
  // Set after the first goal, so the single notice covers both the delete of the old goal and the
  // insert of the new one.
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await addNote({ kind: 'goal', text: 'Fewer ewes' });
  expect(notice).toHaveBeenCalledTimes(1);
  expect(await goalNote()).toMatchObject({ text: 'Fewer ewes' });
  expect(await listNotes()).toHaveLength(1);
  // The replaced goal leaves a pending delete under its own id.
  expect(await select(undefined, 'SELECT * FROM pending_deletes')).toEqual([{ tbl: 'tovo_notes', id: old.id }]);
});

test('the assistant is sent the goal and the 80 latest notes, each with its lead-in', async () => {
  expect(await notebookForTovo()).toBeUndefined();
  await addNote({ kind: 'goal', text: 'Grass', saidOn: '2027-02-01' });
  await addNote({ kind: 'correction', text: 'Two bulls', saidOn: '2027-02-02' });
  await addNote({ kind: 'fact', text: 'Wet', about: 'field', aboutName: 'Long Acre', saidOn: '2027-02-01' });
  // Makes 82 notes besides the goal, so two must fall away. These are dated earlier, which keeps
  // the two from February in front.
  for (let i = 0; i < 80; i++) await addNote({ kind: 'fact', text: `${i}`, saidOn: '2027-01-01' });
  const notebook = await notebookForTovo();
  expect(notebook?.goal).toBe('Grass');
  expect(notebook?.notes).toHaveLength(80);
  expect(notebook?.notes.slice(0, 2)).toEqual([
    { said: '2027-02-02', about: 'farm', note: 'Correction — Two bulls' },
    { said: '2027-02-01', about: 'field: Long Acre', note: 'Wet' },
  ]);
});

test('pulled notes are written over by id, and a broken one does not stop the rest', async () => {
  const note = { id: 'n', kind: 'fact', text: 'One', about: 'farm', saidOn: '2027-01-01', createdAt: 'x' };
  await applyNotesFromPull({});
  // Null, a note without an id and one without text are passed over, and the good one beside them
  // is still stored.
  await applyNotesFromPull({ tovo_notes: [note, null, { ...note, id: undefined }, { ...note, id: 'b', text: null }] });
  // The odd key is no column and would break the SQL if it were put into the statement; the note
  // must still be written over.
  await applyNotesFromPull({ tovo_notes: [{ ...note, text: 'Two', 'id) --': 1 }] });
  expect(await listNotes()).toEqual([{ ...note, text: 'Two', aboutId: null, aboutName: null }]);
});

test("the chat's last 40 messages are kept", async () => {
  expect(await loadTovoChat()).toBeNull();
  await saveTovoChat(Array.from({ length: 55 }, (_, i) => i));
  // Of messages 0 to 54 the first 15 are dropped, leaving 15 to 54.
  expect(await loadTovoChat()).toEqual(Array.from({ length: 40 }, (_, i) => i + 15));
  // Valid JSON that isn't a list reads as no chat, just as when none was saved.
  await setMetaText('tovoChat', '{"a":1}');
  expect(await loadTovoChat()).toBeNull();
});
