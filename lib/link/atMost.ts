/** Waits for work that has begun, but no longer than this, and then gives undefined. The work itself goes on. */
export async function atMost<T>(seconds: number, work: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), 1000 * seconds);
  });
  return Promise.race([work, timeUp]).finally(() => clearTimeout(timer));
}
