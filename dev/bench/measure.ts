import { performance } from 'node:perf_hooks';

/** A limit on how long something takes, as a ratio to other work of the same run, so that any machine can judge it. */
export type Measured = { name: string; took: number; against: string; other: number; most: number; within: boolean };

type Work = () => Promise<unknown>;

/** What is so short that nobody notices it, in milliseconds, is always within its limit. */
const UNNOTICED = 1;

const timed = async (work: Work) => {
  const start = performance.now();
  await work();
  return performance.now() - start;
};

export const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1]!;

export const isWithin = (took: number, other: number, most: number) =>
  took <= other * most || took <= other + UNNOTICED;

/** Measures once more what looks too slow, up to so many rounds, since the machine may have been busy. */
export async function inRounds<Found extends { within: boolean }>(
  rounds: number,
  measure: (round: number) => Promise<Found>,
) {
  for (let round = 1; ; round++) {
    const found = await measure(round);
    if (found.within || round === rounds) return found;
  }
}

/** Times two pieces of work by turns. */
export const compare = (work: Work, other: Work, most: number) =>
  inRounds(5, async (round) => {
    const times: [number[], number[]] = [[], []];
    for (let run = 0; run < 5 + round * 2; run++) {
      times[0].push(await timed(work));
      times[1].push(await timed(other));
    }
    const [took, bare] = [median(times[0]), median(times[1])];
    return { took, other: bare, most, within: isWithin(took, bare, most) };
  });

/** Prints the slowest and all that is over its limit, and says whether everything is within. */
export function report(title: string, measured: Measured[]) {
  const ms = (time: number) => time.toFixed(2).padStart(9);
  const shown = measured.filter(({ took, within }) => took > UNNOTICED / 4 || !within).sort((a, b) => b.took - a.took);
  console.log(`\n${title.padEnd(34)}  took ms  other ms  ratio  most`);
  for (const { name, took, against, other, most, within } of shown) {
    const ratio = (took / other).toFixed(1).padStart(5);
    const limit = String(most).padStart(4);
    console.log(
      `${name.padEnd(34)}${ms(took)} ${ms(other)}  ${ratio}  ${limit}  ${against}${within ? '' : '  TOO SLOW'}`,
    );
  }
  console.log(`and ${measured.length - shown.length} more, each within ${UNNOTICED / 4} ms`);
  return measured.every(({ within }) => within);
}
