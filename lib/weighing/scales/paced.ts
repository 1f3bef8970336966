/**
 * For what comes faster than anybody can read: `work` is done at once, and then once every so many milliseconds for as
 * long as more comes, always with the latest.
 */
export function paced<Args extends unknown[]>(work: (...args: Args) => void, ms: number) {
  let latest: Args | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const run = () => {
    timer = undefined;
    if (!latest) return;
    timer = setTimeout(run, ms);
    const args = latest;
    latest = undefined;
    work(...args);
  };
  return {
    take(...args: Args) {
      latest = args;
      if (!timer) run();
    },
    stop() {
      latest = undefined;
      clearTimeout(timer);
      timer = undefined;
    },
  };
}
