type Uncaught = (error: unknown, fatal: boolean) => void;

// React Native and its engine keep these two where no package exports them.
declare const ErrorUtils: { getGlobalHandler(): Uncaught; setGlobalHandler(handler: Uncaught): void };
declare const HermesInternal:
  | {
      enablePromiseRejectionTracker?(options: {
        allRejections: true;
        onUnhandled: (id: number, why: unknown) => void;
      }): void;
    }
  | undefined;

/** Hears errors that nothing caught. Each must be passed on, which ends the app if the error was fatal. */
export function onUncaught(hear: (error: unknown, fatal: boolean, passOn: () => void) => void) {
  const last = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error, fatal) => hear(error, !!fatal, () => last(error, fatal)));
}

/** Hears promises that failed with nobody waiting for them. */
export const onUnhandled = (hear: (why: unknown) => void) =>
  HermesInternal?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_id, why) => {
      if (__DEV__) console.warn('Unhandled rejection:', why); // takes the place of React Native's own warning
      hear(why);
    },
  });

/** Whether the app starts anew because of this error; only a browser has reason to. */
export const restartFor = (_error: Error) => false;
