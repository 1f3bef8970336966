import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, allScreensHere, cutSignal, goBack, picture, press, settledPhone, shown } from './app';
import { usable } from './axe';
import { photograph, photoOf } from './photo';

const today = todayIso();
const createdAt = new Date().toISOString();
const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', sex: 'female', status: 'on_farm', createdAt };
const dose = {
  id: 'dose',
  animalId: 'cow',
  animalTag: cow.tag,
  product: 'Made-up Cillin',
  batch: 'B1',
  treatedAt: today,
  withdrawalDays: 28,
  withdrawalEnd: addDays(today, 28),
  createdAt,
};
const app = appWithHost({ testHerd: () => ({ animals: [cow], treatments: [dose] }) });

async function phoneAtHome() {
  const page = await settledPhone(app);
  await page.goto('/');
  return page;
}

const ask = async (page: Page, question: string) => {
  await page.getByPlaceholder('Ask Farmer Tovo').fill(question);
  await press(page, 'Send');
};

test('an empty chat offers questions, and answers them without signal', async () => {
  const page = await phoneAtHome();
  await press(page, 'Ask Farmer Tovo');
  await shown(page, 'What can I help with?');
  await allScreensHere(page);
  await picture(page, 'tovo-empty');
  await usable(page);
  await page.setViewportSize({ width: 360, height: 640 });
  await picture(page, 'tovo-empty-small');
  const large = await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(page, 'tovo-empty-large');
  await large.evaluate((style) => (style as HTMLElement).remove());
  await page.setViewportSize({ width: 390, height: 844 });

  await cutSignal(page);
  await press(page, "What's in withdrawal right now?");
  await shown(page, /UK349217100001 \(Made-up Cillin\) clear from/);
  await picture(page, 'tovo-withdrawal');
  await ask(page, 'Will it rain?');
  await shown(page, /^No signal out here\./);
  // Screen readers and the Tab key go by the page's own order.
  const read = await page.evaluate(() => document.body.innerText);
  const said = ["What's in withdrawal right now?", 'clear from', 'Will it rain?', 'No signal out here.'];
  const places = said.map((words) => read.lastIndexOf(words));
  expect(places).toEqual([...places].sort((one, other) => one - other));
  await picture(page, 'tovo-offline');
  await usable(page);
});

test('an answer comes though the screen was left, and shows as it was written', async () => {
  const page = await phoneAtHome();
  await press(page, 'Ask Farmer Tovo');
  await page.getByPlaceholder('Ask Farmer Tovo').fill('How is my');
  await goBack(page);
  await press(page, 'Stay');
  const answer = `${'The beck field wants another week before anything heavy goes on it. '.repeat(150)}

Field        | ha   | when
Long Acre    | 4.2  | now 🐄
Beck, **wet**| 11.0 | in a week

https://made-up.example/averylongaddressthathasnoplacetobreakandgoesonandonandonandon`;
  app.service.answers['/api/tovo'] = { answer };
  const replied = page.waitForResponse(/\/api\/tovo$/);
  await ask(page, 'Answer after 3 seconds: how is my grass doing?');
  await shown(page, 'how is my grass doing?');
  await shown(page, /^Tovo's having a look… 1\d%$/);
  await picture(page, 'tovo-busy');
  await usable(page);
  await goBack(page);
  await page.getByPlaceholder('Ask Farmer Tovo').waitFor({ state: 'hidden' });
  await replied;
  await press(page, 'Ask Farmer Tovo');
  const firstLine = async () => (await page.getByText('Tovo', { exact: true }).boundingBox())?.y;
  await expect.poll(firstLine).toBeGreaterThan(0);
  const lines = (await page.getByText(/^The beck field wants/).boundingBox())!;
  expect(lines.x + lines.width).toBeLessThan(390);
  await picture(page, 'tovo-long');
  await page.setViewportSize({ width: 360, height: 640 });
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(page, 'tovo-long-large');
});

test('photos go with a question, its notes are taken back, and all of it stays until a new chat', async () => {
  const page = await phoneAtHome();
  await press(page, 'Ask Farmer Tovo');
  const photo = await photoOf(page, '<body style="background: #7a4"><h1 style="font-size: 300px">Batch 42');
  for (let i = 1; i <= 3; i++) {
    await press(page, 'Add a photo');
    await photograph(page, photo, 'Choose from photos');
    await expect.poll(() => page.getByRole('button', { name: 'Remove photo' }).count()).toBe(i);
  }
  await picture(page, 'tovo-photos');
  await usable(page);
  await ask(
    page,
    'What is it? Remember that the beck floods: https://made-up.example/anaddressthathasnoplacetobreakandgoesonandon',
  );
  await shown(page, /^Noted: the beck floods/);
  await picture(page, 'tovo-noted');
  await usable(page);
  const undo = (await page.getByRole('button', { name: 'Undo' }).boundingBox())!;
  expect(undo.x + undo.width).toBeLessThan(390);
  await press(page, 'Undo');
  await shown(page, /^Struck out: the beck floods/);

  await page.reload();
  await shown(page, /^Struck out: the beck floods/);
  const photos = page.locator('[aria-label=Photo] img');
  const widths = () => photos.evaluateAll((all) => all.map((one) => (one as HTMLImageElement).naturalWidth));
  await expect.poll(widths).toEqual([3000, 3000, 3000]);
  await picture(page, 'tovo-again');
  await press(page, 'New chat');
  await shown(page, 'What can I help with?');
  await photos.first().waitFor({ state: 'hidden' });
});
