/** An error doesn't end a page, and the browser passes it on by itself. */
export const onUncaught = (hear: (error: unknown, fatal: boolean, passOn: () => void) => void) =>
  addEventListener('error', ({ error, message }) => hear(error ?? message, false, () => {}));

export const onUnhandled = (hear: (why: unknown) => void) =>
  addEventListener('unhandledrejection', ({ reason }) => hear(reason));
