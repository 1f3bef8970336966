/** Time that passes only when nothing is left to do: what waits goes on in the order of its moments. */
export type Time = ReturnType<typeof startTime>;

export function startTime(start: string) {
  let now = Date.parse(start);
  let drawn = 0;
  /** A heap: the next moment lies first. */
  const waiting: { at: number; order: number; work: () => unknown }[] = [];
  const isBefore = (a: number, b: number) => {
    const [one, other] = [waiting[a]!, waiting[b]!];
    return one.at < other.at || (one.at === other.at && one.order < other.order);
  };
  const swap = (a: number, b: number) => ([waiting[a], waiting[b]] = [waiting[b]!, waiting[a]!]);

  const after = (ms: number, work: () => unknown) => {
    let i = waiting.push({ at: now + Math.max(0, ms), order: drawn++, work }) - 1;
    for (let parent; i > 0 && isBefore(i, (parent = (i - 1) >> 1)); i = parent) swap(i, parent);
  };

  const next = () => {
    const first = waiting[0];
    const last = waiting.pop();
    if (!first || !last || first === last) return first;
    waiting[0] = last;
    for (let i = 0; ;) {
      const [left, right] = [2 * i + 1, 2 * i + 2];
      let least = i;
      if (left < waiting.length && isBefore(left, least)) least = left;
      if (right < waiting.length && isBefore(right, least)) least = right;
      if (least === i) return first;
      swap(i, least);
      i = least;
    }
  };

  return {
    now: () => now,
    after,
    sleep: (ms: number) => new Promise<void>((done) => after(ms, done)),
    /** Lets time pass until the work has ended. */
    async until<T>(work: Promise<T>): Promise<T> {
      let ended = false;
      const end = () => void (ended = true);
      work.then(end, end);
      while (true) {
        await new Promise(setImmediate); // all that can go on without time passing does
        if (ended) return work;
        const moment = next();
        if (!moment) throw new Error('Everything stands still');
        now = moment.at;
        await moment.work();
      }
    },
  };
}
