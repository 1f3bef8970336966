/** An error doesn't end a page, and the browser passes it on by itself. */
export const onUncaught = (hear: (error: unknown, fatal: boolean, passOn: () => void) => void) =>
  addEventListener('error', ({ error, message }) => hear(error ?? message, false, () => {}));

export const onUnhandled = (hear: (why: unknown) => void) =>
  addEventListener('unhandledrejection', ({ reason }) => hear(reason));

/** A screen whose code didn't arrive is never fetched again by the same page, so a new one must, once there is signal. */
export function restartFor(error: Error) {
  const restart = error.name === 'AsyncRequireError' && navigator.onLine;
  if (restart) location.reload();
  return restart;
}
