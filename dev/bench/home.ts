import type { BrowserContext } from 'playwright-core';
import { BIG, fillFarm } from '@/dev/farm';
import { openHost } from '@/dev/host/host';
import { serveHost } from '@/dev/host/server';
import { todayIso } from '@/lib/base/days';
import { advanceGroups } from '@/lib/store/herd/groups';
import { beginVisit, readDue } from '@/lib/today/attention';
import { benchPhone } from './app';
import { compare, inRounds, isWithin, median, type Measured } from './measure';
import { bareRead, onFarm } from './store';

const today = todayIso();
const CATTLE = `animals WHERE status = 'on_farm' AND species = 'cattle'`;

/** All rows that Home's own rows tell of, and the cattle whose age may move them up. */
const NEEDED = [
  `${CATTLE} AND COALESCE(groupName, '') NOT IN ('Breeding', 'Finishers')`,
  `${CATTLE} AND passportAppliedAt IS NULL`,
  `${CATTLE} AND maleType = 'bull'`,
  `${CATTLE} AND groupName <> 'Breeding' AND dob < date('${today}', '-29 months')`,
  `${CATTLE} AND maleType IS NULL AND femaleType IS NULL`,
  `${CATTLE} AND groupName = 'Store cattle' AND dob <= date('${today}', '-16 months')`,
  `${CATTLE} AND arrivedOn > date('${today}', '-91 days')`,
  `treatments WHERE withdrawalEnd >= '${today}'`,
  `treatments WHERE withdrawalMilkEnd > '${today}'`,
  `treatments WHERE redoseOn BETWEEN '${today}' AND date('${today}', '7 days')`,
  `events WHERE type = 'group_move' AND happenedAt >= date('${today}', '-7 days')`,
  'reports WHERE reportedAt IS NULL',
  'bills WHERE paid = 0',
  'machine_jobs',
];

async function measureLoad(): Promise<Measured> {
  const reads: (() => Promise<unknown>)[] = [];
  for (const needs of NEEDED) reads.push(await bareRead(needs));
  const bare = async () => {
    for (const read of reads) await read();
  };
  const found = await compare(() => beginVisit(() => {}).then(() => readDue(() => {})), bare, 2);
  return { name: 'Home, all that it loads', against: 'bare reads of its rows', ...found };
}

/** Opens the app anew and gives the milliseconds until what is looked for has been painted. */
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
  return took;
}

const STARTS = 11;

const measureStarts = (phone: BrowserContext, name: string) =>
  inRounds(3, async (): Promise<Measured> => {
    const home: number[] = [];
    const rows: number[] = [];
    for (let run = 0; run < STARTS; run++) {
      home.push(await start(phone, '/', '[aria-label$="See them all."]'));
      rows.push(await start(phone, '/rows', '[aria-label="30 rows"]'));
    }
    const [took, other] = [median(home), median(rows)];
    return { name, took, against: 'a screen of 30 rows', other, most: 2, within: isWithin(took, other, 2) };
  });

/** Home on the biggest farm: its reads in Node, and the whole start of the app in Chromium. */
export async function benchHome(): Promise<Measured[]> {
  const load = await onFarm(async () => {
    await fillFarm({ today, cattle: BIG });
    await advanceGroups();
  }, measureLoad);

  const host = await serveHost(openHost());
  const { phone, stop } = await benchPhone(host.url);
  const page = await phone.newPage();
  await page.goto('/');
  await page.getByText('Skip for now').click();
  await page.getByText('Nothing needs you today.').waitFor();
  await page.goto('/fill');
  await page.getByText('The farm is there').waitFor({ timeout: 120_000 });
  await page.close();
  const alone = await measureStarts(phone, 'Home, from the start');

  const backup = await phone.newPage();
  await backup.goto('/your-data');
  await backup.getByText('Turn on cloud backup').click();
  await backup.getByText(/^LAST SYNC/).waitFor({ timeout: 120_000 });
  await backup.close();
  const syncing = await measureStarts(phone, 'Home, while the first sync runs');
  await stop();
  await host.stop();
  return [load, alone, syncing];
}
