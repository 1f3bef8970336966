import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addMessage } from '@/dev/host/actions/support';
import { appWithHost, goBack, picture, press, scrollList, shown } from './app';
import { barriers } from './axe';
import { photograph, photoOf } from './photo';

const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', sex: 'female', status: 'on_farm' };
const app = appWithHost(
  { testHerd: () => ({ animals: [{ ...cow, createdAt: '2027-01-01T06:00:00.000Z' }] }), answersAfter: 0 },
  { args: async () => ['--use-fake-device-for-media-stream'] },
);

const open = (path: string) => app.open(path, { context: { permissions: ['notifications', 'microphone'] } });

type Held = { role: string; body: string; mediaPath: string | null };
const held = () =>
  (app.service.db.prepare('SELECT role, body, mediaPath FROM messages ORDER BY createdAt').all() as Held[]).map(
    ({ role, body, mediaPath }) => `${role}: ${body || mediaPath?.split('.').pop()}`,
  );
const fromFarm = () => held().filter((message) => message.startsWith('farm'));

/** Records for a second, or more on a busy machine. */
async function speak(page: Page) {
  await press(page, 'Record a voice note');
  await page
    .getByLabel('Listening')
    .getByText(/^0:(?!00)/)
    .waitFor();
}

test('a photo, a voice note and a long video get through a lost signal once each, are answered, and can be heard', async () => {
  const page = await open('/support');
  await shown(page, "What's up?");
  await picture(page, 'support empty');
  expect(await barriers(page)).toEqual([]);

  const photo = await photoOf(page, '<body style="background: #7a4"><h1 style="font-size: 200px">Tag won’t read</h1>');
  await press(page, 'Add a photo or video');
  await photograph(page, photo, 'Choose a photo');
  await shown(page, 'Photo ready to send');
  await page
    .getByLabel('Message Tavrel')
    .fill('The wand reads no tag at all since this morning, whatever I do with it.');
  await picture(page, 'support ready');
  await press(page, 'Send');
  await shown(page, /^Made-up answer/);

  let parts = 0;
  app.service.answers.supportVideoPart = (_, usual) => {
    parts++;
    return usual();
  };
  app.running.fault = (_, action) => (action.startsWith('support') && parts > 0 ? 'lost' : undefined);
  await press(page, 'Add a photo or video');
  await photograph(page, { name: 'IMG.MOV', mimeType: 'video/mp4', buffer: Buffer.alloc(6_000_000) }, 'Choose a video');
  await shown(page, 'Video ready to send');
  await press(page, 'Send');
  await speak(page);
  await picture(page, 'support recording');
  await press(page, 'Send voice note');
  await expect.poll(() => page.getByText('Waiting for signal…').count()).toBe(2);
  await press(page, 'Play video');
  await shown(page, 'Still sending');
  await picture(page, 'support waiting');
  await press(page, 'OK');
  expect(await barriers(page)).toEqual([]);

  app.running.fault = () => undefined;
  await expect.poll(fromFarm).toEqual([expect.stringMatching(/^farm: The wand/), 'farm: mov', 'farm: m4a']);
  expect(parts).toBe(3);
  await expect.poll(() => page.getByText('Waiting for signal…').count()).toBe(0);
  await expect.poll(() => page.getByRole('button', { name: 'Play voice note' }).count()).toBe(2); // one of them is the answer
  await picture(page, 'support answered');

  for (const note of [0, 1]) {
    await page.getByRole('button', { name: 'Play voice note' }).nth(note).click();
    await page.getByRole('button', { name: 'Pause voice note' }).waitFor();
    await expect.poll(() => page.getByRole('button', { name: 'Play voice note' }).count()).toBe(2);
  }

  const { farm } = app.service.db.prepare('SELECT farm FROM messages').get() as { farm: string };
  for (let i = 1; i <= 60; i++) addMessage(app.service, farm, 'team', `Made-up news ${i}`);
  await shown(page, 'Made-up news 60');
  await page.reload();
  await shown(page, 'Made-up news 60');
  const oldest = page.getByText(/^The wand reads no tag/);
  expect(await oldest.count()).toBe(0); // what is far up is drawn as it is scrolled to
  while (!(await oldest.count())) await scrollList(page, -400);
  await scrollList(page, -4000);
  await shown(page, /^This goes straight to the two of us/);
  await picture(page, 'support oldest');
});

test('whoever leaves while recording isn’t recorded any more, and nothing is sent', async () => {
  const page = await open('/');
  await page.evaluate(() => {
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) =>
      Object.assign(globalThis, { heard: await ask(wanted) }).heard;
  });
  await press(page, 'Chat');
  await speak(page);
  const listening = () => page.evaluate(() => (globalThis as unknown as { heard: MediaStream }).heard.active);
  expect(await listening()).toBe(true);
  await goBack(page);
  await expect.poll(listening).toBe(false);
  expect(held()).toEqual([]);
});
