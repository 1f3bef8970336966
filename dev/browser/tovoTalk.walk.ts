/*
 * Walks the talk button of the chat with Tovo, with the browser's made-up microphone in place of a
 * real one. Each test opens the chat, talks until the timer has left zero, and then ends the talk
 * in its own way: cancelled, finished, interrupted by another screen, without signal, or too soon.
 * What was said normally lands in the input for the farmer to correct and send; without signal it
 * has to become a farm note instead. Tests that need certain words put them into the host's
 * answers before talking.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { recordsOf } from '@/dev/host/play';
import { todayIso } from '@/lib/base/days';
import { allScreensHere, appWithHost, cutSignal, goBack, picture, press, shown } from './app';
import { usable } from './axe';

const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', sex: 'female', status: 'on_farm' };
/**
 * The flag makes Chromium offer a synthetic sound source, so recording works on a machine without
 * a microphone.
 */
const app = appWithHost(
  { testHerd: () => ({ animals: [{ ...cow, createdAt: '2027-01-01T06:00:00.000Z' }] }) },
  { args: async () => ['--use-fake-device-for-media-stream'] },
);

/**
 * Leaving 'microphone' out of the list gives a phone on which listening is refused, which the last
 * test uses.
 */
async function openChat(permissions = ['notifications', 'microphone']) {
  const page = await app.open('/', { context: { permissions } });
  await press(page, 'Ask Farmer Tovo');
  return page;
}

/** Talks for a second, or more on a busy machine. */
async function talk(page: Page) {
  // The timer pattern accepts 0:01 but not 0:00, so a talk that returns from here has lasted long
  // enough to be heard.
  await press(page, 'Talk to Tovo');
  await page
    .getByLabel('Listening')
    .getByText(/^0:(?!00)/)
    .waitFor();
}

const input = (page: Page) => page.getByPlaceholder('Ask Farmer Tovo');
/**
 * Gives back the poll itself, so the caller adds the matcher and the box is read again until it
 * fits.
 */
const inInput = (page: Page) => expect.poll(() => input(page).inputValue());

test('what was said is turned into words, corrected, sent and answered', async () => {
  const page = await openChat();
  await talk(page);
  await picture(page, 'tovo-talking');
  await usable(page);
  await press(page, 'Cancel');
  await inInput(page).toBe('');

  await talk(page);
  await press(page, 'Done talking');
  await inInput(page).toMatch(/^Made-up voice note: UK349217100001 /);
  await picture(page, 'tovo-said');
  await input(page).fill('UK349217100001 is lame: what did she have last time?');
  await press(page, 'Send');
  await shown(page, /^Made-up answer/);
  await shown(page, 'UK349217100001 is lame: what did she have last time?');
});

test('after a long talk the box shows its last words', async () => {
  const page = await openChat();
  // Sixty times twenty characters and the ending make 1,211, far more than the box can show at
  // once.
  app.service.answers['/api/transcribe'] = { text: `${'the bull is out and '.repeat(60)}in the beck` };
  await talk(page);
  await press(page, 'Done talking');
  await inInput(page).toMatch(/in the beck$/);
  await picture(page, 'tovo-said-long');
  // What is left to scroll below the visible part. Just under 2 pixels are allowed, because
  // scrollTop can be a fraction while the two heights are rounded.
  expect(await input(page).evaluate((box) => box.scrollHeight - box.clientHeight - box.scrollTop)).toBeLessThan(2);
});

test('what was said is kept when another screen or page comes in front', async () => {
  const page = await openChat();
  app.service.answers['/api/transcribe'] = { text: 'the bull is out' };
  await talk(page);
  await press(page, 'What Tovo knows about your farm');
  await shown(page, 'Tell Tovo something');
  await goBack(page);
  await inInput(page).toBe('the bull is out');
  await input(page).fill('');
  await talk(page);
  // Shadows the document's own property. No visibilitychange event goes with it, so the words come
  // only if the page reads document.hidden by itself.
  await page.evaluate(() => Object.defineProperty(document, 'hidden', { value: true }));
  await inInput(page).toBe('the bull is out');
});

test('what was said without signal becomes a farm note once that returns', async () => {
  const page = await openChat();
  await allScreensHere(page);
  await cutSignal(page);
  await talk(page);
  await press(page, 'Done talking');
  await shown(page, /^No signal out here, so I've kept what you said\./);
  await picture(page, 'tovo-kept');
  await inInput(page).toBe('');

  await cutSignal(page, false);
  // Looks through the records of each farm in the database, so the test needs no farm code.
  const notes = () => {
    const farms = app.service.db.prepare('SELECT code FROM farms').all() as { code: string }[];
    return farms.flatMap(({ code }) => recordsOf(app.service, code, 'events')).filter(({ type }) => type === 'note');
  };
  // An array has to match in length too, so a second copy of the note would fail here. The note
  // belongs to no animal, although a tag is named in it.
  await expect.poll(notes).toMatchObject([
    {
      animalId: null,
      happenedAt: todayIso(),
      details: expect.stringMatching(/^Made-up voice note: UK349217100001 /),
    },
  ]);
  await inInput(page).toBe('');
});

test('a microphone that is switched off, and a tap too quick to hear, are said', async () => {
  const deaf = await openChat(['notifications']);
  await press(deaf, 'Talk to Tovo');
  await shown(deaf, /^I can't hear you — the microphone is switched off for Tavrel\./);
  await picture(deaf, 'tovo-deaf');

  const page = await openChat();
  // Date.now() stands still from here while timers run on, so the talk measures as no time at all.
  await page.clock.setFixedTime(Date.now()); // however slow the machine is
  await press(page, 'Talk to Tovo');
  await press(page, 'Done talking');
  await shown(page, /^Too quick for me to hear\./);
});
