/**
 * Keeps runs of the same work apart. Whoever asks during a run shares the one that follows it, which sees all that was
 * there when they asked.
 */
export function oneByOne<T>(work: () => Promise<T>): () => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  let next: Promise<T> | undefined;
  return () => {
    if (next) return next;
    const run = last.then(() => {
      next = undefined;
      return work();
    });
    last = run.catch(() => {});
    return (next = run);
  };
}
