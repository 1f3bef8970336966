import type { CDPSession, Page } from 'playwright-core';
import { filledPhone } from './app';
import { inRounds, isWithin, type Measured } from './measure';

/** How many times slower than this computer the phone is. */
const SLOWED = 4;
/** From here on a key press feels late, and a scrolling list jerks; in milliseconds. */
const LATE = 100;
const JERK = 50;
/** Fifty keys, and as many that take them back: from tags that one animal has to digits that most have. */
const SEARCHES = ['UK3492171004', '349217', '100128', '00471', '2171', '400', 'UK22', '04', '17', '7', '0', '1', '9'];

declare global {
  var painted: number[];
  var tasks: number[];
}

/** Notes how long each key takes to its painted result, and each task that holds the page up. */
function watch() {
  globalThis.painted = [];
  globalThis.tasks = [];
  const { port1, port2 } = new MessageChannel();
  let pressed = 0;
  port1.onmessage = () => painted.push(performance.now() - pressed);
  const onKey = ({ timeStamp }: Event) => {
    pressed = timeStamp;
    requestAnimationFrame(() => port2.postMessage(null)); // arrives once the frame is out
  };
  addEventListener('keydown', onKey, { capture: true }); // text boxes let no key through
  new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe({
    type: 'longtask',
  });
}

async function searchTags(page: Page) {
  await page.evaluate('painted.length = 0');
  await page.getByLabel('Search by tag number').focus();
  for (const text of SEARCHES)
    for (const key of [...text, ...[...text].map(() => 'Backspace')]) {
      await page.keyboard.press(key);
      await page.waitForTimeout(150);
    }
  const times = (await page.evaluate(() => painted)).sort((a, b) => a - b);
  return times[Math.floor(times.length * 0.95)]!;
}

/** Scrolls on until the list grows no longer. */
async function scrollThrough(page: Page, phone: CDPSession) {
  await page.evaluate('tasks.length = 0');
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
  return Math.max(0, ...(await page.evaluate(() => tasks)));
}

const atMost = (name: string, limit: number, against: string, time: () => Promise<number>) =>
  inRounds(3, async (): Promise<Measured> => {
    const took = await time();
    return { name, took, against, other: limit, most: 1, within: isWithin(took, limit, 1) };
  });

/** The Livestock tab's list of the biggest farm, on a slow phone. */
export async function benchHerd(): Promise<Measured[]> {
  const { phone, page, stop } = await filledPhone();
  await page.addInitScript(watch);
  await page.goto('/livestock?herd=beef');
  await page.getByText('On farm', { exact: true }).first().waitFor();
  const session = await phone.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  const measured = [
    await atMost('a key of the tag search, 95 in 100', LATE, 'what feels late', () => searchTags(page)),
    await atMost('the longest task of a full scroll', JERK, 'what jerks', () => scrollThrough(page, session)),
  ];
  await stop();
  return measured;
}
