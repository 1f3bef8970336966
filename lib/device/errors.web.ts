/** An error doesn't end a page, and the browser passes it on by itself. */
export const onUncaught = (hear: (error: unknown, fatal: boolean, passOn: () => void) => void) =>
  addEventListener('error', ({ error, message }) => hear(error ?? message, false, () => {}));

export const onUnhandled = (hear: (why: unknown) => void) =>
  addEventListener('unhandledrejection', ({ reason }) => hear(reason));

/**
 * A screen whose code didn't arrive is never fetched again by the same page, so a new one must, once there is signal. Nor
 * has a page of an older version the code any more that it asks for: the web host answers with `index.html`.
 */
export function restartFor({ name, message }: Error) {
  const isMissing = name === 'AsyncRequireError' || message.startsWith('Requiring unknown module');
  const restart = isMissing && navigator.onLine;
  if (restart) location.reload();
  return restart;
}
