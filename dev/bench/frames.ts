import { openHost, type Host } from '@/dev/host/host';
import { writeRecords } from '@/dev/host/records';
import { serveHost } from '@/dev/host/server';
import type { AnyRow } from '@/lib/link/sync/merge';
import { benchPhone } from './app';
import { inRounds, SLOWED } from './measure';

declare global {
  var longest: number;
}

/** Notes the longest time between two frames. */
function watch() {
  globalThis.longest = 0;
  let last = performance.now();
  const onFrame = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    requestAnimationFrame(onFrame);
  };
  requestAnimationFrame(onFrame);
}

/** Another phone changes fifty animals. */
function changeElsewhere({ db }: Host) {
  const found = db.prepare(`SELECT farm, row FROM records WHERE tbl = 'animals' LIMIT 50`).all();
  const rows = found as { farm: string; row: string }[];
  const change = { breed: String(Date.now()) };
  const changed = rows.map(({ row }) => ({ ...(JSON.parse(row) as AnyRow), ...change }));
  writeRecords(db, rows[0]!.farm, 'animals', changed);
}

/** Runs on the biggest farm, with Home open on a slow phone: how long the screen stands still. */
export async function benchFrames() {
  const host = openHost();
  const served = await serveHost(host);
  let runs = 0;
  served.fault = (_, action) => void (action === 'agentStatus' && runs++); // a run's last request
  const { phone, stop } = await benchPhone(served.url);

  const still = (name: string, most: number, longestWait: () => Promise<number>) =>
    inRounds(name, async () => ({ took: await longestWait(), most, why: 'more seems to hang' }));

  const page = await phone.newPage();
  await page.goto('/fill');
  await page.getByText('Skip for now').click();
  await page.getByText('The farm is there').waitFor({ timeout: 120_000 });
  await page.goto('/your-data');
  await page.getByText('Turn on cloud backup').click();
  await page.getByText(/^LAST SYNC/).waitFor({ timeout: 120_000 });
  await page.addInitScript(watch);
  await page.goto('/');
  await page
    .getByLabel(/See them all\.$/)
    .first()
    .waitFor();
  const session = await phone.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  const run = async () => {
    const before = runs;
    await page.evaluate('longest = 0; __tavrelOnChange()');
    while (runs === before) await page.waitForTimeout(200);
    await page.waitForTimeout(3000); // the reminders are built anew
    return page.evaluate(() => longest);
  };
  await run(); // the one that the start began may still be under way

  /** A question to the assistant, with all that he answers from. */
  const ask = async () => {
    const answers = page.getByText(/^Made-up answer/);
    const before = await answers.count();
    await page.getByPlaceholder('Ask Farmer Tovo').fill('Which field is the wettest?');
    await page.evaluate('longest = 0');
    await page.getByRole('button', { name: 'Send' }).click();
    await answers.nth(before).waitFor();
    return page.evaluate(() => longest);
  };

  const measured = [
    await still('standstill: a run without changes', 500, run),
    await still('standstill: a run with changes', 1000, () => {
      changeElsewhere(host);
      return run();
    }),
  ];
  await page.goto('/tovo');
  await page.getByPlaceholder('Ask Farmer Tovo').waitFor();
  measured.push(await still('standstill: a question to Tovo', 500, ask));
  await stop();
  await served.stop();
  return measured;
}
