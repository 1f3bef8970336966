import type { CDPSession } from 'playwright-core';
import { filledPhone } from './app';
import { inRounds, JERK, LATE, SLOWED, type Measured } from './measure';
import { longestTask } from './tasks';

const LISTS = {
  'bills to approve': '/ledger?show=check',
  'bills to pay': '/ledger?show=due',
  'what was paid, by month': '/ledger',
  'invoices unpaid': '/ledger?kind=invoices&show=due',
  'invoices paid, by month': '/ledger?kind=invoices',
};

async function scroll(phone: CDPSession) {
  const by = { yDistance: -12_000, speed: 4000 };
  await phone.send('Input.synthesizeScrollGesture', { x: 190, y: 400, gestureSourceType: 'mouse', ...by });
}

/** The money lists of the biggest farm, on a slow phone. */
export async function benchMoneyLists(): Promise<Measured[]> {
  const { phone, page, stop } = await filledPhone();
  const session = await phone.newCDPSession(page);

  const longest = (
    name: string,
    limit: typeof LATE,
    path: string,
    work: () => Promise<unknown>,
    before?: () => Promise<unknown>,
  ) =>
    inRounds(name, async () => {
      await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
      await page.goto(path);
      await page.getByRole('heading', { level: 2 }).first().waitFor();
      await before?.();
      await page.waitForTimeout(2000); // the app's own work at its start
      await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
      return { took: await longestTask(session, work), ...limit };
    });
  const openMonth = async () => {
    await page.getByRole('button', { expanded: false }).nth(1).click();
    await page.getByRole('button', { name: 'Delete' }).first().waitFor();
    await page.waitForTimeout(1000);
  };

  const measured: Measured[] = [];
  for (const [name, path] of Object.entries(LISTS))
    measured.push(await longest(`scrolling ${name}`, JERK, path, () => scroll(session)));
  measured.push(await longest('opening a month', LATE, '/ledger', openMonth));
  measured.push(await longest('scrolling an open month', JERK, '/ledger', () => scroll(session), openMonth));
  await stop();
  return measured;
}
