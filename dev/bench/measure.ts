import { performance } from 'node:perf_hooks';

/** How many times slower than this computer a farmer's phone is. Every time in the bench is that phone's, in ms. */
export const SLOWED = 4;

/** The most that something may take, and why. */
type Limit = { most: number; why: string };

/** What a farmer notices: a list that stops as it scrolls, an answer to a press, and other work that holds the app up. */
export const JERK: Limit = { most: 100, why: 'more jerks' };
export const LATE: Limit = { most: 200, why: 'more feels late' };
export const HANG: Limit = { most: 500, why: 'more seems to hang' };

type Found = Limit & { took: number };
export type Measured = Found & { name: string };

const isWithin = ({ took, most }: Found) => took <= most;

/** Measures once more what looks too slow, since the machine may have been busy. */
export async function inRounds(name: string, measure: () => Promise<Found>): Promise<Measured> {
  for (let round = 1; ; round++) {
    tell(name);
    const found = await measure();
    if (isWithin(found) || round === 3) return { name, ...found };
  }
}

/** For a single stretch of work: it runs only while this process has the processor, which others may keep busy. */
export function stopwatch() {
  const start = performance.now();
  const before = process.cpuUsage();
  return () => {
    const { user, system } = process.cpuUsage(before);
    return Math.min(performance.now() - start, (user + system) / 1000) * SLOWED;
  };
}

/** Runs something once and gives its time. */
type Run = () => Promise<number>;

export const timed =
  (work: () => Promise<unknown>): Run =>
  async () => {
    const start = performance.now();
    await work();
    return (performance.now() - start) * SLOWED;
  };

/** Each counts at its quickest: what is slow by itself is slow every time, and else only the machine was busy. */
const RUNS = 7;

/** What has to be there before a farmer notices the wait. */
export const quick = (name: string, work: () => Promise<unknown>) =>
  inRounds(name, async () => {
    const run = timed(work);
    const times: number[] = [];
    while (times.length < RUNS) times.push(await run());
    return { took: Math.min(...times), ...LATE };
  });

/**
 * What can't be that quick on a big farm: it may take so many `times` as long as `other` work that it can't do without. They
 * are run by turns, so that a busy machine slows both. What nobody notices is within its limit here too.
 */
export const compare = (name: string, run: Run, times: number, other: Run, what: string) =>
  inRounds(name, async () => {
    const [own, others]: [number[], number[]] = [[], []];
    while (own.length < RUNS) {
      own.push(await run());
      others.push(await other());
    }
    const most = times * Math.min(...others);
    return { took: Math.min(...own), ...(most > LATE.most ? { most, why: `${times} × ${what}` } : LATE) };
  });

const { stdout } = process;

/** Says in a terminal what the bench is at, until the next line is printed. */
export const tell = (what: string) => stdout.isTTY && stdout.write(`\r\x1b[K${what} …`);

export const print = (line: string) => console.log(stdout.isTTY ? `\r\x1b[K${line}` : line);

const lineOf = ({ name, took, most, why }: Measured) =>
  `${name.padEnd(36)}${took.toFixed(0).padStart(6)}${most.toFixed(0).padStart(8)}  ${why}`;

/** What is quicker isn't worth a line. */
const SHOWN = 20;

/** Runs a bench, prints the slowest and all that is over its limit, and gives the lines of the latter. */
export async function report(title: string, bench: () => Promise<Measured[]>) {
  print(`\n${title}`);
  const measured = await bench();
  const notable = measured.filter((one) => one.took > SHOWN || !isWithin(one)).sort((a, b) => b.took - a.took);
  for (const one of notable) print(`${lineOf(one)}${isWithin(one) ? '' : '  TOO SLOW'}`);
  const others = measured.length - notable.length;
  if (others) print(`and ${others} more, each within ${SHOWN}`);
  return measured.filter((one) => !isWithin(one)).map((one) => `${title}: ${lineOf(one)}`);
}
