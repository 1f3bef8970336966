import type { CDPSession } from 'playwright-core';
import { filledPhone } from './app';
import { inRounds, isWithin, type Measured } from './measure';

/** How many times slower than this computer the phone is. */
const SLOWED = 4;
/** From here on a scrolling list jerks, and a press feels late; in milliseconds. */
const JERK = 50;
const LATE = 200;

const LISTS = {
  'bills to approve': '/ledger?show=check',
  'bills to pay': '/ledger?show=due',
  'what was paid, by month': '/ledger',
  'invoices unpaid': '/ledger?kind=invoices&show=due',
  'invoices paid, by month': '/ledger?kind=invoices',
};

type TraceEvent = { name: string; pid: number; tid: number; tdur?: number; args: { name?: string } };

/** The longest task that the page does meanwhile, in the time that it had the processor: others may keep that busy. */
async function longestTask(phone: CDPSession, work: () => Promise<unknown>) {
  const events: TraceEvent[] = [];
  const collect = ({ value }: { value: object[] }) => void events.push(...(value as TraceEvent[]));
  phone.on('Tracing.dataCollected', collect);
  await phone.send('Tracing.start', { traceConfig: { includedCategories: ['toplevel'] } });
  await work();
  const complete = new Promise((done) => phone.once('Tracing.tracingComplete', done));
  await phone.send('Tracing.end');
  await complete;
  phone.off('Tracing.dataCollected', collect);
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const pages = new Set(events.filter(({ args }) => args.name === 'CrRendererMain').map(threadOf));
  const tasks = events.filter((event) => event.name.endsWith('RunTask') && pages.has(threadOf(event)));
  if (!tasks.some(({ tdur }) => tdur)) throw new Error('The browser told of no task.');
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
}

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
    limit: number,
    against: string,
    path: string,
    work: () => Promise<unknown>,
    before?: () => Promise<unknown>,
  ) =>
    inRounds(3, async (): Promise<Measured> => {
      await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
      await page.goto(path);
      await page.getByRole('heading', { level: 2 }).first().waitFor();
      await before?.();
      await page.waitForTimeout(2000); // the app's own work at its start
      await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
      const took = await longestTask(session, work);
      return { name, took, against, other: limit, most: 1, within: isWithin(took, limit, 1) };
    });
  const openMonth = async () => {
    await page.getByRole('button', { expanded: false }).nth(1).click();
    await page.getByRole('button', { name: 'Delete' }).first().waitFor();
    await page.waitForTimeout(1000);
  };

  const measured: Measured[] = [];
  for (const [name, path] of Object.entries(LISTS))
    measured.push(await longest(`scrolling ${name}`, JERK, 'what jerks', path, () => scroll(session)));
  measured.push(await longest('opening a month', LATE, 'what feels late', '/ledger', openMonth));
  measured.push(
    await longest('scrolling an open month', JERK, 'what jerks', '/ledger', () => scroll(session), openMonth),
  );
  await stop();
  return measured;
}
