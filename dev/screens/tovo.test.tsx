import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { answered } from '@/dev/askTovo';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { junkFrom } from '@/dev/junk';
import { renameTable } from '@/dev/renameTable';
import { readChat } from '@/lib/assistant/chat';
import type { TovoQuestion } from '@/lib/assistant/question';
import { announced } from '@/lib/device/announce.node';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { photos, photosAsked } from '@/lib/device/photos.node';
import { write } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import Tovo from '@/routes/tovo';
import { goBack, params, press, takesTaps, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => void (asked.length = photosAsked.length = 0));

const ASK = 'Ask Farmer Tovo';
const photo = { base64: btoa('a label'), address: 'blob:label' };

async function add(from: 'Take a photo' | 'Choose from photos', next: (typeof photos)[number]) {
  answers.push(from);
  photos.push(next);
  await press('Add a photo');
}
const waiting = (count: number) =>
  expect.poll(() => screen.queryAllByRole('button', { name: 'Remove photo' })).toHaveLength(count);

test('what another screen begins stands in the box, unsent, and any other parameter doesn’t', async () => {
  params.ask = 'About the farm map: ';
  const { unmount } = render(<Tovo />);
  expect(await screen.findByLabelText(ASK)).toHaveProperty('value', 'About the farm map: ');
  expect(await readChat()).toHaveLength(1);
  unmount();
  Object.assign(params, { ask: ['a', 'b'] });
  render(<Tovo />);
  expect(await screen.findByLabelText(ASK)).toHaveProperty('value', '');
});

test('three photos go with a question; what keeps one from being added the assistant says', async () => {
  render(<Tovo />);
  await add('Take a photo', 'refused');
  await screen.findByText(/^The camera is switched off for Tavrel\./);
  await add('Take a photo', 'failed');
  await screen.findByText(/^I couldn't get that photo\./);
  for (let count = 1; count <= 3; count++) {
    await add('Choose from photos', { ...photo, address: `blob:${count}` });
    await waiting(count);
  }
  expect(photosAsked).toHaveLength(5);
  expect(photosAsked.every(({ quality }) => quality === 0.4)).toBe(true);
  await press('Add a photo');
  await screen.findByText(/^That's 3 photos — send these first/);
  const crosses = () => screen.getAllByRole('button', { name: 'Remove photo' });
  await expect.poll(() => takesTaps(crosses()[0]!)).toBe(true);
  fireEvent.click(crosses()[0]!);
  expect(crosses().map(takesTaps)).toEqual([false, false]); // the next photo is under the thumb now
  host.answers['/api/tovo'] = (asked) => ({ answer: `${(asked as TovoQuestion).images.length} photos` });
  await press('Send');
  await screen.findByText('2 photos');
  await waiting(0);
});

test('a screen reader says each answer once, the first of a chat too, and none when the chat is opened again', async () => {
  announced.length = 0;
  const { unmount } = render(<Tovo />);
  for (const answer of ['Forty.', 'Forty, as I said.']) {
    host.answers['/api/tovo'] = () => ({ answer });
    await type(ASK, 'How many, would you say?');
    await press('Send');
    await screen.findByText(answer);
  }
  unmount();
  render(<Tovo />);
  await screen.findByText('Forty.');
  expect(announced).toEqual(['Tovo\nForty.', 'Tovo\nForty, as I said.']);
});

test('a question that isn’t taken stays, with its photos', async () => {
  render(<Tovo />);
  await add('Choose from photos', { ...photo, base64: 'a'.repeat(3_400_001) });
  await waiting(1);
  await type(ASK, 'What is this?');
  await press('Send');
  await screen.findByText(/^Those photos are too big/);
  await waiting(1);
  await press('Remove photo');

  await write((db) => db.run("CREATE TRIGGER full BEFORE UPDATE ON meta BEGIN SELECT RAISE(ABORT, 'full'); END"));
  await press('Send');
  await expect.poll(() => asked.pop()?.title).toBe("Didn't save");
  await screen.findByDisplayValue('What is this?');
  await write((db) => db.run('DROP TRIGGER full'));
  await press('Send');
  await screen.findByText('What is this?');
  await answered();
  expect(await screen.findByLabelText(ASK)).toHaveProperty('value', '');
});

test('Back asks before a question is lost, but not about one that is being sent', async () => {
  render(<Tovo />);
  await type(ASK, 'Will it rain?');
  answers.push('Stay');
  goBack();
  expect(asked.map(({ title }) => title)).toEqual(['Not saved yet']);
  let end = () => {};
  const other = write(() => new Promise<void>((done) => (end = done)));
  await press('Send');
  goBack();
  end();
  await other;
  await screen.findByText('Will it rain?');
  await answered();
  expect(asked).toHaveLength(1);
});

test('a chat that can’t be read isn’t shown as an empty one', async () => {
  await renameTable('meta', 'lost');
  render(<Tovo />);
  await screen.findByText('This didn’t load');
  await renameTable('lost', 'meta');
  await press('Try again');
  await screen.findByText('What can I help with?');
});

test('a chat opens in whatever shape it was kept', async () => {
  const junk = junkFrom(1);
  const message = (id: number) => ({ id, role: 'assistant', text: junk(), draft: junk(), draftDone: junk() });
  for (let round = 0; round < 5; round++) {
    const kept = [junk(), ...[1, 2, 3, 4, 5, 6, 7, 8].map(message), { ...message(9), role: 'user', images: junk() }];
    await setMeta('tovoChat', [...kept, { id: 'a10', role: 'assistant', text: `Round ${round}` }]);
    const { unmount } = render(<Tovo />);
    await screen.findByText(`Round ${round}`);
    expect(screen.getAllByText('Tovo', { exact: true })).toHaveLength(9);
    unmount();
  }
});
