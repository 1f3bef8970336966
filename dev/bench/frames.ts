import type { Host } from '@/dev/host/host';
import { writeRecords } from '@/dev/host/records';
import type { AnyRow } from '@/lib/link/sync/merge';
import { backUp, filledPhone } from './app';
import { HANG, inRounds, SLOWED } from './measure';
import { longestTask } from './tasks';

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
  const { host, served, phone, page, stop } = await filledPhone();
  let runs = 0;
  served.fault = (_, action) => void (action === 'agentStatus' && runs++); // a run's last request

  await backUp(page);
  await page.goto('/');
  await page
    .getByLabel(/See them all\.$/)
    .first()
    .waitFor();
  const session = await phone.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  const run = async () => {
    const before = runs;
    await page.evaluate('__tavrelOnChange()');
    while (runs === before) await page.waitForTimeout(200);
    await page.waitForTimeout(3000); // the reminders are built anew
  };
  await run(); // the one that the start began may still be under way

  /** A question to the assistant, with all that he answers from. */
  const ask = async () => {
    const answers = page.getByText(/^Made-up answer/);
    const before = await answers.count();
    await page.getByPlaceholder('Ask Farmer Tovo').fill('Which field is the wettest?');
    await page.getByRole('button', { name: 'Send' }).click();
    await answers.nth(before).waitFor();
  };

  const still = (name: string, work: () => Promise<unknown>) =>
    inRounds(name, async () => ({ took: await longestTask(session, work), ...HANG }));

  const measured = [
    await still('standstill: a run without changes', run),
    await still('standstill: a run with changes', () => {
      changeElsewhere(host);
      return run();
    }),
  ];
  await page.goto('/tovo');
  await page.getByPlaceholder('Ask Farmer Tovo').waitFor();
  measured.push(await still('standstill: a question to Tovo', ask));
  await stop();
  return measured;
}
