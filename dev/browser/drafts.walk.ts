import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, goBack, picture, press, settledPhone, shown, shownExactly } from './app';
import { usable } from './axe';

const today = todayIso();
const createdAt = new Date().toISOString();
const cow = (tag: string, breed: string) => ({
  id: tag,
  tag,
  breed,
  species: 'cattle',
  status: 'on_farm',
  sex: 'female',
  femaleType: 'cow',
  groupName: 'Breeding',
  dob: addDays(today, -1500),
  passportAppliedAt: today,
  createdAt,
});
const TAGS = ['UK349217100011', 'UK349217200011', 'UK349217300018'] as const;
const app = appWithHost();

/** A phone in the chat with the assistant, on a farm that keeps three cows of that breed. */
async function chat(breed: string) {
  app.service.testHerd = () => ({ animals: TAGS.map((tag) => cow(tag, breed)) });
  const page = await settledPhone(app);
  await page.goto('/tovo');
  return page;
}

async function ask(page: Page, question: string) {
  await page.getByPlaceholder('Ask Farmer Tovo').fill(question);
  await press(page, 'Send');
}

test('a birth and a treatment are saved from the chat, and an invoice is sent', async () => {
  const page = await chat('Limousin');
  await ask(page, 'Draft a birth');
  await shown(page, 'Draft birth');
  await picture(page, 'draft-birth');
  await usable(page);
  await cutSignal(page);
  await press(page, 'Confirm — save it');
  await shownExactly(page, 'Saved ✓');
  await shownExactly(page, 'Saved. The passport clock is running on the Home screen.');
  await cutSignal(page, false);

  await ask(page, 'Draft a treatment');
  await shown(page, 'Draft treatment');
  await press(page, 'Confirm — save it');
  await shownExactly(page, 'Saved into the medicine book — withdrawal is being watched.');
  await picture(page, 'draft-saved');

  await ask(page, 'Draft an invoice');
  await shown(page, 'Draft invoice');
  await picture(page, 'draft-invoice');
  await press(page, 'Check it and send');
  await page.getByLabel("Customer's name").waitFor();
  await picture(page, 'draft-invoice-opened');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await press(page, /^Send it — /);
  await press(page, 'Done');
  await shownExactly(page, 'Opened ✓');
  await picture(page, 'draft-invoice-back');

  await page.goto('/medicine-book');
  await shown(page, 'Made-up wormer');
  await page.goto('/attention');
  await shown(page, /passport due/);
  await page.goto('/ledger?kind=invoices&show=due');
  await shown(page, 'Made-up customer');
});

test('the farmer says which animals he meant, and a card stays readable in large text', async () => {
  const page = await chat('Limousin');
  const product = `Made-up ${'worm'.repeat(20)}er`;
  const draft = { animalTags: ['0011'], product, batch: 'b1', withdrawalDays: 28, date: addDays(today, -1) };
  app.service.answers['/api/tovo'] = { answer: 'Here it is.', draft };
  await ask(page, 'I wormed 0011');
  await shown(page, /^Given /);
  await page.setViewportSize({ width: 360, height: 640 });
  const large = await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(page, 'draft-large');
  const button = await page.getByRole('button', { name: 'Confirm — save it' }).boundingBox();
  expect(button!.x + button!.width).toBeLessThan(360);
  await large.evaluate((style) => (style as HTMLElement).remove());
  await press(page, 'Confirm — save it');
  await page.getByRole('dialog', { name: 'Which one is 0011?' }).waitFor();
  await picture(page, 'draft-which');
  await usable(page);
  await press(page, 'UK 349217 200011');
  await shownExactly(page, 'Saved ✓');
  await page.goto(`/animal/${TAGS[1]}`);
  await shown(page, /^Treated — Made-up worm/);
});

test('where milk is sold, a treatment is checked in its form, and never said to be saved', async () => {
  const page = await chat('Holstein');
  await ask(page, 'Draft a treatment');
  await press(page, 'Check it and save');
  await shownExactly(page, 'Cattle or sheep?');
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  await page.getByLabel('Type the tag number').fill('0018');
  await page.getByRole('checkbox', { name: /300018/ }).click();
  await press(page, 'Next');
  await expect.poll(() => page.getByLabel('Product').inputValue()).toBe('Made-up wormer');
  await picture(page, 'draft-form');
  for (let i = 0; i < 3; i++) await goBack(page);
  await shownExactly(page, 'Opened ✓');
  await picture(page, 'draft-opened');
});
