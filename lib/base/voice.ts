/** A recording below this length, in ms, holds no words: the button was pressed twice. */
export const SHORTEST_MS = 900;

/** Levels of a voice as bars show them: from 0.1, which is silence, to 1, the oldest first. */
export type Trace = readonly number[];

const FLOOR = 0.1;
export const SILENT: Trace = Array<number>(26).fill(FLOOR);

/** A trace that a voice moves: `put` takes a raw level from 0 to 1 and gives the trace with it. */
export function newTrace() {
  let trace = SILENT;
  let smooth = FLOOR;
  return {
    put(raw: number) {
      smooth = smooth * 0.35 + raw * 0.65;
      return (trace = [...trace.slice(1), Math.max(FLOOR, smooth)]);
    },
  };
}

/** The raw level of so many decibels. A phone that tells none has bars that move all the same. */
export const levelOf = (decibels: number | undefined, now: number) =>
  decibels === undefined
    ? 0.25 + 0.3 * Math.abs(Math.sin(now / 180))
    : Math.min(1, Math.max(0, (decibels + 52) / 44)) ** 1.5;

/** Minutes and seconds, as 1:05. */
export function clock(ms: number) {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

const BARS = 28;
const WHOLE = 2 ** 32;

/** The bars of a voice note, from 0.18 to 1 high: made up, and always the same for one id. */
export function shape(id: string) {
  let h = 7;
  for (let i = 0; i < id.length; i++) h = (h * 31 + id.charCodeAt(i)) % WHOLE;
  return Array.from({ length: BARS }, (_, i) => {
    h = (h * 1103515245 + 12345) % WHOLE;
    const middle = 0.45 * Math.sin((Math.PI * i) / (BARS - 1));
    const rough = ((h >>> 16) % 100) / 154;
    return Math.max(0.18, (0.55 + middle) * (0.35 + rough));
  });
}
