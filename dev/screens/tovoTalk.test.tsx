import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { readChat } from '@/lib/assistant/chat';
import { FARM_WORDS } from '@/lib/assistant/listen';
import { screen as phone } from '@/lib/device/awake.node';
import { microphone } from '@/lib/device/recorder.node';
import { recogniser } from '@/lib/device/speech.node';
import { saveField } from '@/lib/store/land/fields';
import Tovo from '@/routes/tovo';
import { asksToLeave, press, type } from './setup';

freshFarm();
const host = freshHost();
const asItWas = { ...recogniser };
beforeEach(() => {
  vi.useRealTimers();
  Object.assign(microphone, { next: 'ok', isOn: false });
  Object.assign(recogniser, asItWas);
});

async function pressTalk() {
  await screen.findByRole('button', { name: 'Talk to Tovo' });
  await act(async () => {}); // the screen knows by then that it is open, and the last press is done
  await press('Talk to Tovo');
}
async function talk() {
  await pressTalk();
  await screen.findByLabelText('Listening');
}
const done = () => press('Done talking');
const inInput = (words: string) => screen.findByDisplayValue(words);

test('the phone turns speech into words, which wait in the input; it knows the farm’s names', async () => {
  await saveField({ name: 'Foxhole Mead' });
  await saveField({ name: 'Old Byre', kind: 'building' });
  await saveField({ name: ' ' });
  await saveField({ name: 'Sold Field', archived: 1 });
  render(<Tovo />);
  await talk();
  expect(recogniser.asked!.words.slice(FARM_WORDS.length)).toEqual(
    expect.arrayContaining(['Foxhole Mead', 'Old Byre']),
  );
  expect(recogniser.asked!.words.filter((word) => /^(\s*|Sold Field)$/.test(word))).toEqual([]);
  act(() => recogniser.hear!.onResult('where are the', false));
  await screen.findByText('where are the');
  expect(phone.isAwake).toBe(true);
  recogniser.last = 'where are the tups';
  await done();
  await inInput('where are the tups');
  expect([microphone.isOn, phone.isAwake]).toEqual([false, false]);
});

test('words stay when the phone ends the talk by itself, and go when the farmer cancels it', async () => {
  const { unmount } = render(<Tovo />);
  await talk();
  act(() => recogniser.hear!.onResult('never mind', true));
  await press('Cancel');
  await inInput('');
  await talk();
  act(() => recogniser.hear!.onResult('the bull is out', true));
  act(() => recogniser.end());
  await inInput('the bull is out');
  unmount();
});

const CLOSER = "I didn't catch anything. Tap the mic and talk a bit closer to the phone.";
const FUNNY = 'My ears went funny there. Tap the mic and try again.';

test.each([
  [undefined, CLOSER, 'dictates'],
  ['no-speech', CLOSER, 'dictates'],
  ['speech-timeout', FUNNY, 'dictates'],
  ['network', FUNNY, 'records'],
])('after a talk without words that ended with %s the next one %s', async (code, message, next) => {
  render(<Tovo />);
  await talk();
  if (code) recogniser.hear!.onError(code);
  await done();
  await screen.findByText(message);
  await talk();
  expect(microphone.isOn ? 'records' : 'dictates').toBe(next);
});

test('who switched the microphone off is told', async () => {
  render(<Tovo />);
  recogniser.isAllowed = false;
  await pressTalk();
  await screen.findByText(/^I can't hear you — the microphone or speech recognition is switched off for Tavrel\./);
  recogniser.isAvailable = false;
  microphone.next = 'denied';
  await pressTalk();
  await screen.findByText(/^I can't hear you — the microphone is switched off for Tavrel\./);
  microphone.next = 'failed';
  await pressTalk();
  await screen.findByText(/^The microphone wouldn't start\./);
});

test('a phone whose recogniser doesn’t start records, and the service host finds the words', async () => {
  host.answers['/api/transcribe'] = { text: 'gate is broken' };
  recogniser.fails = true;
  render(<Tovo />);
  await talk();
  expect(microphone.isOn).toBe(true);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  await press('Cancel');
  expect(microphone.isOn).toBe(false);
  recogniser.fails = false;
  await talk();
  expect(microphone.isOn).toBe(true);
  vi.setSystemTime(Date.now() + 900);
  await done();
  await inInput('gate is broken');
});

test('what is said while a question is out waits in the input for its answer', async () => {
  host.answers['/api/transcribe'] = { text: 'and tomorrow' };
  let answer = () => {};
  const until = new Promise<void>((answered) => (answer = answered));
  host.fault = (path) => (path === '/api/tovo' ? { until } : undefined);
  recogniser.isAvailable = false;
  render(<Tovo />);
  await type('Ask Farmer Tovo', 'Will it rain?');
  await press('Send');
  await screen.findByText(/^Tovo's having a look…/);
  await talk();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 900 });
  await done();
  await screen.findByRole('button', { name: 'Send' }); // there are words to send
  await screen.findByText(/^Tovo's having a look…/);
  answer();
  await inInput('and tomorrow');
});

test('nobody leaves unasked before what they said became words', async () => {
  host.answers['/api/transcribe'] = { error: 'That was only wind.' };
  let answer = () => {};
  const until = new Promise<void>((answered) => (answer = answered));
  host.fault = (path) => (path === '/api/transcribe' ? { until } : undefined);
  recogniser.isAvailable = false;
  render(<Tovo />);
  await talk();
  expect(asksToLeave()).toBe(true);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 900 });
  await done();
  await screen.findByText(/^Tovo's having a look…/);
  expect(asksToLeave()).toBe(true);
  answer();
  await screen.findByText('That was only wind.');
  await vi.waitFor(() => expect(asksToLeave()).toBe(false));
});

test('a talk that is read slowly is waited for, and its words stand before those of the next', async () => {
  const words = ['the blue tup is lame', 'call the vet'];
  host.answers['/api/transcribe'] = () => ({ text: words.shift() });
  const { asked, answer } = holdAnswer(host, '/api/transcribe');
  recogniser.isAvailable = false;
  render(<Tovo />);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  const talkFor = async (ms: number) => {
    await talk();
    vi.setSystemTime(Date.now() + ms);
    await done();
  };
  await talkFor(900);
  await asked;
  await talkFor(0);
  await screen.findByText(/^Too quick for me to hear\./);
  expect(asksToLeave()).toBe(true);
  await talkFor(900);
  await expect.poll(() => words).toEqual([]);
  answer();
  await inInput('the blue tup is lame call the vet');
});

test('nobody leaves unasked while the phone is at the last words', async () => {
  render(<Tovo />);
  await talk();
  act(() => recogniser.hear!.onResult('the bull', false));
  recogniser.neverEnds = true;
  await done();
  await screen.findByRole('button', { name: 'Talk to Tovo' });
  expect(asksToLeave()).toBe(true);
  act(() => recogniser.hear!.onResult('the bull is out', true));
  act(() => recogniser.end());
  await inInput('the bull is out');
});

test('what was said before a call ended the recording is kept; a screen that is left records nobody', async () => {
  host.answers['/api/transcribe'] = { text: 'gate is broken' };
  recogniser.isAvailable = false;
  const { unmount } = render(<Tovo />);
  await talk();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 900 });
  microphone.isOn = false;
  await inInput('gate is broken');
  await type('Ask Farmer Tovo', '');
  await talk();
  vi.setSystemTime(Date.now() + 6 * 60_000);
  await expect.poll(() => phone.isAwake).toBe(false); // it was left lying
  unmount();
  await expect.poll(() => microphone.isOn).toBe(false);
  expect(await readChat()).toHaveLength(1); // nor is what was said taken for a question
});

test('whoever leaves before the phone listens isn’t listened to', async () => {
  const { unmount } = render(<Tovo />);
  await pressTalk();
  unmount();
  await readChat(); // behind the names, which are read first
  await act(async () => {});
  expect([recogniser.asked, microphone.isOn]).toEqual([undefined, false]);
});
