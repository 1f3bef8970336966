import type { BrowserContext } from 'playwright-core';
import { fillFarm } from '@/dev/farm';
import { advanceGroups } from '@/lib/store/herd/groups';
import { beginVisit, readDue } from '@/lib/today/attention';
import { backUp, filledPhone } from './app';
import { bareReads, onBigFarm } from './bigFarm';
import { compare, SLOWED, timed, type Measured } from './measure';

/** Reads in Node what Home shows. */
const measureReads = () =>
  onBigFarm(
    async (farm) => {
      await fillFarm(farm);
      await advanceGroups();
    },
    async () => {
      const cattle = await bareReads(`animals WHERE status = 'on_farm' AND species = 'cattle'`);
      const visit = timed(() => beginVisit(() => {}).then(() => readDue(() => {})));
      return compare('Home, all that it reads', visit, 6, cattle, 'a bare read of the cattle');
    },
  );

/** Opens the app anew and gives the time until what is looked for has been painted. */
async function start(phone: BrowserContext, path: string, selector: string) {
  const page = await phone.newPage();
  await page.addInitScript((drawn) => {
    new MutationObserver((_, watcher) => {
      if (!document.querySelector(drawn)) return;
      watcher.disconnect();
      requestAnimationFrame(() => setTimeout(() => performance.mark('painted')));
    }).observe(document, { childList: true, subtree: true, attributes: true });
  }, selector);
  await page.goto(path);
  const painted = await page.waitForFunction(() => performance.getEntriesByName('painted')[0]?.startTime);
  const took = (await painted.jsonValue())!;
  await page.close();
  return took * SLOWED;
}

const compareStarts = (phone: BrowserContext, name: string) => {
  const home = () => start(phone, '/', '[aria-label$="See them all."]');
  const rows = () => start(phone, '/rows', '[aria-label="30 rows"]');
  return compare(name, home, 2, rows, 'a screen of 30 rows');
};

/** Home on the biggest farm: its reads in Node, and the whole start of the app in Chromium. */
export async function benchHome(): Promise<Measured[]> {
  const reads = await measureReads();

  const { phone, page, stop } = await filledPhone();
  await page.close();
  const alone = await compareStarts(phone, 'Home, from the start');

  const backup = await phone.newPage();
  await backUp(backup);
  await backup.close();
  const syncing = await compareStarts(phone, 'Home, while the first sync runs');
  await stop();
  return [reads, alone, syncing];
}
