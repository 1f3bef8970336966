/*
 * Walks a made-up farm of one cow and 300 notes through the notes screen in a browser. One test
 * follows what is written without signal: it has to show on the first phone, go out once signal
 * returns, and turn up on a second phone that is told to fetch. The other stretches the list and
 * the text size, and checks that words typed but not yet noted are asked about before Back drops
 * them. Both tests open their pages from one app, and the partner's phone comes from it too, so
 * both phones look at one farm.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, goBack, partnerPhone, picture, press, scrollList, shown } from './app';
import { usable } from './axe';

const today = todayIso();
const createdAt = `${addDays(today, -1)}T06:00:00.000Z`; // before what the walk writes, also in the small hours
/**
 * The index decides the mix: when i % 3 is 0 the text is long, and when i % 5 is 0 the note is
 * about a field with a long name. Note 0 has both, note 1 neither. Each is two days older than the
 * one before, so note 299 was said 598 days ago.
 */
const notes = Array.from({ length: 300 }, (_, i) => ({
  id: `note-${i}`,
  kind: ['fact', 'preference', 'correction', 'feedback'][i % 4]!,
  text:
    i % 3 ? `Made-up note ${i}` : `Made-up note ${i}: the ground by the beck lies wet until April, so nothing heavy`,
  about: i % 5 ? 'farm' : 'field',
  aboutName: i % 5 ? null : 'Bottom Field by the old railway',
  saidOn: addDays(today, -2 * i),
  createdAt,
}));
const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', sex: 'female', status: 'on_farm', createdAt };
const app = appWithHost({ testHerd: () => ({ animals: [cow], tovo_notes: notes }) });

const goal = (page: Page) => page.getByLabel('What you’re trying to do this season');
const fetchNews = (page: Page) => page.evaluate(() => globalThis.__tavrelOnChange!());

test('without signal the farmer tells and strikes out notes, and his partner’s phone follows', async () => {
  const page = await app.open('/more');
  await page.goto('/tovo-notes');
  await shown(page, 'Made-up note 1');
  await picture(page, 'tovoNotes');
  const partner = await partnerPhone(app);
  await partner.goto('/tovo-notes');
  await shown(partner, 'Made-up note 1');

  await cutSignal(page);
  await page.getByLabel('Tell Tovo something').fill('The bull breaks the top gate.');
  await goal(page).fill(
    'Finish the steers by March, have the ewes fit for tupping without buying in any feed, mend the fence by the beck before the bull finds it, and save up for a dry shed roof',
  );
  await picture(page, 'tovoNotes-typed');
  await usable(page);
  await press(page, 'Noted');
  await shown(page, /^Fact · \d/);
  await press(page, 'Save the goal');
  await page.getByRole('button', { name: 'Save the goal' }).waitFor({ state: 'hidden' });
  await goal(page).fill(''); // nothing may move when the box is left, or the thumb would miss
  // nth counts from 0, so this is the second row. The note about the bull has just come in above,
  // which makes the second row note 0, the one that has to vanish below.
  await page.getByRole('button', { name: 'Strike it out' }).nth(1).tap();
  await picture(page, 'tovoNotes-strike');
  await page.getByRole('dialog').getByText('Strike it out', { exact: true }).click();
  await page.getByText(/^Made-up note 0:/).waitFor({ state: 'hidden' });

  await cutSignal(page, false);
  await fetchNews(page);
  // The comma makes the partner's phone fetch anew before each reading, as the goal may reach the
  // host only after the first try. The box was emptied above without a save, so the full goal must
  // still be what arrives.
  await expect.poll(async () => (await fetchNews(partner), goal(partner).inputValue())).toMatch(/^Finish the steers/);
  await shown(partner, 'The bull breaks the top gate.');
  await partner.getByText(/^Made-up note 0:/).waitFor({ state: 'hidden' });
});

test('large text, 300 notes and a narrow phone: all can be read and struck out, and Back loses nothing unasked', async () => {
  const page = await app.open('/more');
  await page.evaluate(`tavrelNotices.press({ data: { screen: '/tovo-notes' } })`);
  await shown(page, 'Made-up note 1');
  await page.setViewportSize({ width: 360, height: 640 });
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(page, 'tovoNotes-large');
  await page.getByLabel('Tell Tovo something').fill('The bull breaks the top gate.');
  await goBack(page);
  await press(page, 'Stay');
  await page.getByText('Noted', { exact: true }).scrollIntoViewIfNeeded();
  await picture(page, 'tovoNotes-large-typed');
  // Note 299 is not in the page until the list has been scrolled towards it, so this scrolls until
  // count() finds one. The scroll after it covers what may be left below.
  for (const last = page.getByText('Made-up note 299'); !(await last.count());) await scrollList(page, 4000);
  await scrollList(page, 4000);
  await picture(page, 'tovoNotes-large-end');
  await usable(page);
  await goBack(page);
  await press(page, 'Leave');
  await page.getByLabel('Tell Tovo something').waitFor({ state: 'hidden' });
});
