import { act, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addMessage } from '@/dev/host/actions/support';
import { announced } from '@/lib/device/announce.node';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { photos } from '@/lib/device/photos.node';
import { sounds } from '@/lib/device/player.node';
import { microphone } from '@/lib/device/recorder.node';
import { videos } from '@/lib/device/videos.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { pullSupport } from '@/lib/link/support/support';
import { flushSupport } from '@/lib/link/support/supportQueue';
import { write } from '@/lib/store/db';
import { removeMeta } from '@/lib/store/meta';
import { listSupportMessages } from '@/lib/store/talk/support';
import Support from '@/routes/support';
import { goBack, params, press, takesTaps, type } from './setup';

freshFarm();
const host = freshHost();
let farm = '';
beforeEach(async () => {
  farm = await createFarmBackup('Hill Farm');
  Object.assign(microphone, { next: 'ok', isOn: false });
  asked.length = 0;
});
afterEach(async () => {
  vi.useRealTimers();
  await flushSupport(); // nothing goes on into the next test
});

const told = (title: string) => expect.poll(() => asked.pop()?.title).toBe(title);
const kept = async () => (await listSupportMessages()).map(({ body, imageUri }) => [body, imageUri?.split('/').pop()]);

test('what the phone or the farmer refuses is said, and leaves the chat as it was', async () => {
  render(<Support />);
  microphone.next = 'denied';
  await press('Record a voice note');
  await told('Microphone is off');
  microphone.next = 'failed';
  await press('Record a voice note');
  await told("The microphone wouldn't start");

  answers.push('Take a photo');
  photos.push('refused');
  await press('Add a photo or video');
  await told('Camera is off');
  await screen.findByRole('button', { name: 'Record a voice note' });
  answers.push('Choose a video');
  videos.push({ address: 'file:///a.mp4', name: 'a.mp4', ms: 61_001, bytes: 0 });
  await press('Add a photo or video');
  await told('That video is too long');
  await screen.findByRole('button', { name: 'Record a voice note' });
  expect(await kept()).toEqual([]);
});

test('words and photo stay where they are while a full phone can’t store them, and then go once', async () => {
  params.prefill = "I'd like tags";
  render(<Support />);
  answers.push('Choose a photo');
  photos.push({ base64: btoa('a tag'), address: 'blob:tag' });
  await press('Add a photo or video');
  await screen.findByText('Photo ready to send');
  const full = "CREATE TRIGGER full BEFORE INSERT ON support_messages BEGIN SELECT RAISE(ABORT, 'full'); END";
  await write((db) => db.run(full));
  await press('Send');
  await told("Didn't save");
  await screen.findByDisplayValue("I'd like tags");
  await screen.findByText('Photo ready to send');
  await write((db) => db.run('DROP TRIGGER full'));
  await press('Send');
  await screen.findByRole('button', { name: 'Record a voice note' });
  expect(await kept()).toEqual([["I'd like tags", expect.stringMatching(/^support-\d+\.jpg$/)]]);
});

test('Back asks before a message is lost, but not about one that is being sent', async () => {
  params.prefill = '';
  render(<Support />);
  await type('Message Tavrel', 'Any tags left?');
  answers.push('Stay');
  goBack();
  expect(asked.map(({ title }) => title)).toEqual(['Not saved yet']);
  let end = () => {};
  const other = write(() => new Promise<void>((done) => (end = done)));
  await press('Send');
  goBack();
  end();
  await other;
  await expect.poll(kept).toEqual([['Any tags left?', undefined]]);
  expect(asked).toHaveLength(1);
});

test('a recording is too short, sent, or dropped because the phone or the farmer ended it', async () => {
  const { unmount } = render(<Support />);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  const speak = async (ms: number) => {
    await press('Record a voice note');
    await screen.findByLabelText('Listening');
    vi.setSystemTime(Date.now() + ms);
  };
  await speak(899);
  await press('Send voice note');
  await told('Too quick');
  await speak(900);
  await press('Cancel');
  await speak(60_000);
  microphone.isOn = false; // a call came
  await told("Your voice note wasn't sent");
  await speak(900);
  await press('Send voice note');
  await screen.findByRole('button', { name: 'Play voice note' });
  await speak(5000);
  unmount();
  await expect.poll(() => microphone.isOn).toBe(false);
  expect(await kept()).toEqual([['', expect.stringMatching(/^support-voice-\d+-1s\.m4a$/)]]);
});

test('at two minutes a recording ends and is sent', async () => {
  render(<Support />);
  await screen.findByRole('button', { name: 'Record a voice note' });
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  await press('Record a voice note');
  await screen.findByLabelText('Listening');
  await act(async () => {}); // the screen has set its clock by then
  act(() => void vi.advanceTimersByTime(110_000));
  expect(microphone.isOn).toBe(true);
  act(() => void vi.advanceTimersByTime(10_000));
  await screen.findByRole('button', { name: 'Play voice note' });
  expect(await kept()).toEqual([['', expect.stringMatching(/-1\d\ds\.m4a$/)]]);
});

test('of two voice notes one plays at a time', async () => {
  for (const name of ['a', 'b']) addMessage(host, farm, 'team', name, `f/${name}.m4a`);
  host.answers.supportMediaLink = ({ path }) => (path === 'f/a.m4a' ? { url: 'https://made-up.example/a' } : {});
  render(<Support />);
  const [first, second] = await screen.findAllByRole('button', { name: 'Play voice note' });
  second!.click();
  await told("Can't play it right now");
  const taps: boolean[] = [];
  new MutationObserver(() => taps.push(takesTaps(first!))).observe(first!, { attributeFilter: ['aria-label'] });
  first!.click();
  await expect.poll(() => sounds.length).toBe(1);
  await screen.findByRole('button', { name: 'Pause voice note' });
  expect(taps).toEqual([false]); // the second of two quick ones doesn't pause it
  host.answers.supportMediaLink = { url: 'https://made-up.example/b' };
  second!.click();
  await expect.poll(() => sounds.map(({ isPlaying }) => isPlaying)).toEqual([false, true]);
  await expect.poll(() => screen.getAllByRole('button', { name: 'Pause voice note' })).toHaveLength(1);
});

test('a screen reader says the replies that come in, and nothing that was written before', async () => {
  announced.length = 0;
  addMessage(host, farm, 'team', 'Morning!');
  render(<Support />);
  await screen.findByText('Morning!');
  await pullSupport(); // by then the chat knows that this was all
  await type('Message Tavrel', 'Any tags left?');
  await press('Send');
  await screen.findByText('Any tags left?');
  addMessage(host, farm, 'team', 'Ten.');
  addMessage(host, farm, 'team', 'No, twelve.');
  await pullSupport();
  await screen.findByText('No, twelve.');
  await pullSupport();
  await expect.poll(() => announced).toEqual(['Tavrel\nTen.', 'Tavrel\nNo, twelve.']);
});

test('only once the service host has said so is it known that nothing was written', async () => {
  host.fault = () => 'lost';
  const { unmount } = render(<Support />);
  await screen.findByText(/^This goes straight to the two of us/);
  expect(screen.queryByText("What's up?")).toBeNull();
  unmount();
  host.fault = () => undefined;
  render(<Support />);
  await screen.findByText("What's up?");
});

test('a phone without a farm is told how to get one', async () => {
  await removeMeta('farmCode');
  render(<Support />);
  await screen.findByText('Set your farm up first');
  await screen.findByText(/^Ask us is tied to your farm .* In a hurry\? Email \S+@\S+\.$/);
});
