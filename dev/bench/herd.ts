import type { CDPSession, Page } from 'playwright-core';
import { filledPhone } from './app';
import { inRounds, JERK, SLOWED } from './measure';
import { longestTask, tasksOf } from './tasks';

/** From a tag that one animal has to digits that most have. */
const SEARCHES = ['UK3492171004', '00471', '2171', '400', '04', '7', '0'];

/** Between two keys of a farmer who is quick: the work for one has to be done before the next. */
const PACE = { most: 300, why: 'more falls behind the typing' };

/** Types each search and takes it back: what a key of the slowest costs. */
async function slowestSearch(page: Page, phone: CDPSession) {
  await page.getByLabel('Search by tag number').focus();
  const costs: number[] = [];
  for (const text of SEARCHES) {
    const keys = [...text, ...[...text].map(() => 'Backspace')];
    const tasks = await tasksOf(phone, async () => {
      for (const key of keys) {
        await page.keyboard.press(key);
        await page.waitForTimeout(PACE.most);
      }
    });
    // The browser slows the page down, but not its workers.
    const total = [...tasks.page, ...tasks.workers.map((time) => time * SLOWED)].reduce((sum, time) => sum + time, 0);
    costs.push(total / keys.length);
  }
  return Math.max(...costs);
}

/** Scrolls on until the list grows no longer. */
async function scrollThrough(page: Page, phone: CDPSession) {
  const lastTag = () =>
    page
      .getByText(/^\d{6}$/)
      .last()
      .textContent();
  for (let last, next = await lastTag(); next !== last; next = await lastTag()) {
    last = next;
    const by = { yDistance: -20_000, speed: 10_000 };
    await phone.send('Input.synthesizeScrollGesture', { x: 190, y: 400, gestureSourceType: 'mouse', ...by });
    await page.waitForTimeout(500);
  }
}

/** The Livestock tab's list of the biggest farm, on a slow phone. */
export async function benchHerd() {
  const { phone, page, stop } = await filledPhone();
  await page.goto('/livestock?herd=beef');
  await page.getByText('On farm', { exact: true }).first().waitFor();
  const session = await phone.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  const scroll = () => scrollThrough(page, session);
  const measured = [
    await inRounds('a key of the tag search', async () => ({ took: await slowestSearch(page, session), ...PACE })),
    await inRounds('a full scroll', async () => ({ took: await longestTask(session, scroll), ...JERK })),
  ];
  await stop();
  return measured;
}
