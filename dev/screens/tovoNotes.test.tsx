import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { renameTable } from '@/dev/renameTable';
import { addDays, todayIso } from '@/lib/base/days';
import { dayAndYear, shortDay } from '@/lib/base/when';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { write } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import { addNote, listNotes } from '@/lib/store/talk/notebook';
import TovoNotes from '@/routes/tovo-notes';
import { asksToLeave, press, type } from './setup';

freshFarm();

const GOAL = 'What you’re trying to do this season';
const FACT = 'Tell Tovo something';
const NOTHING = 'Nothing yet. Tell him in the chat, or above, and it lands here.';
const box = async (label: string) => ((await screen.findByLabelText(label)) as HTMLTextAreaElement).value;
const hasButton = (name: string) => screen.queryByRole('button', { name }) !== null;
const kept = async () => (await listNotes()).map(({ kind, text }) => `${kind}: ${text}`).sort();

test('a goal that comes from elsewhere shows, but not over what is being typed', async () => {
  await addNote({ kind: 'goal', text: 'More grass' });
  render(<TovoNotes />);
  await expect.poll(() => box(GOAL)).toBe('More grass');
  await screen.findByText(NOTHING); // a goal is no line of the notebook
  for (const text of ['More', 'More grass']) await type(GOAL, text); // put back as it was
  await addNote({ kind: 'goal', text: 'Fewer ewes' });
  await expect.poll(() => box(GOAL)).toBe('Fewer ewes');

  await type(GOAL, ' Finish  the steers ');
  await addNote({ kind: 'goal', text: 'Tovo’s own' });
  await addNote({ kind: 'fact', text: 'Wet until May' });
  await screen.findByText('Wet until May');
  expect([await box(GOAL), asksToLeave()]).toEqual([' Finish  the steers ', true]);
  await press('Save the goal');
  await expect.poll(() => box(GOAL)).toBe('Finish the steers');
  expect([hasButton('Save the goal'), asksToLeave()]).toEqual([false, false]);
  expect(await kept()).toEqual(['fact: Wet until May', 'goal: Finish the steers']);
});

test('a goal can’t be emptied, nor saved as it is', async () => {
  await addNote({ kind: 'goal', text: 'More grass' });
  render(<TovoNotes />);
  await expect.poll(() => box(GOAL)).toBe('More grass');
  for (const text of ['  More grass ', ' ']) {
    await type(GOAL, text);
    expect([await box(GOAL), hasButton('Save the goal'), asksToLeave()]).toEqual([text, false, false]);
  }
  await type(GOAL, '');
  screen.getByPlaceholderText('More grass'); // an emptied box doesn't look as if there were no goal any more
});

test('what couldn’t be saved is said and stays in its box', async () => {
  render(<TovoNotes />);
  await type(GOAL, 'More grass');
  await type(FACT, 'Wet until May');
  const full = "CREATE TRIGGER full BEFORE INSERT ON tovo_notes BEGIN SELECT RAISE(ABORT, 'full'); END";
  await write((db) => db.run(full));
  for (const button of ['Save the goal', 'Noted']) {
    await press(button);
    await expect.poll(() => asked.pop()?.title).toBe("Didn't save");
  }
  expect([await box(GOAL), await box(FACT), asksToLeave()]).toEqual(['More grass', 'Wet until May', true]);
  await write((db) => db.run('DROP TRIGGER full'));
  await press('Noted');
  await expect.poll(() => box(FACT)).toBe('');
  await screen.findByText('Wet until May');
  expect(await kept()).toEqual(['fact: Wet until May']);
});

test('a note says what it is about and since when, and is struck out only by a Yes', async () => {
  const today = todayIso();
  const longAgo = addDays(today, -400);
  await addNote({ kind: 'correction', text: 'It floods', about: 'field', aboutName: 'Long Acre' });
  await addNote({ kind: 'constructor' as 'fact', text: 'From a newer phone', saidOn: longAgo });
  render(<TovoNotes />);
  await screen.findByText(`Correction · Long Acre · ${shortDay(today)}`);
  await screen.findByText(`· ${dayAndYear(longAgo)}`);
  const strikeFirst = async () => (await screen.findAllByRole('button', { name: 'Strike it out' }))[0]!.click();
  answers.push('Keep it');
  await strikeFirst();
  await expect
    .poll(() => asked.pop())
    .toMatchObject({
      title: 'Strike it out?',
      message: 'Tovo will stop taking this into account:\n\n“It floods”',
      buttons: [{ label: 'Keep it' }, { label: 'Strike it out' }],
    });
  expect(await kept()).toHaveLength(2);
  answers.push('Strike it out');
  await strikeFirst();
  await expect.poll(() => screen.queryByText('It floods')).toBeNull();
  expect(await kept()).toEqual(['constructor: From a newer phone']);
});

test('a notebook that can’t be read, or is still to come, isn’t called empty', async () => {
  await renameTable('tovo_notes', 'away');
  render(<TovoNotes />);
  const again = await screen.findByRole('button', { name: 'Try again' });
  expect([screen.queryByText(NOTHING), screen.queryByLabelText(GOAL)]).toEqual([null, null]); // no unseen goal is replaced
  await renameTable('away', 'tovo_notes');
  await setMeta('arrival', 'coming');
  again.click();
  await screen.findByText('Your farm’s records are on their way.');
  expect(screen.queryByText(NOTHING)).toBeNull();
});
