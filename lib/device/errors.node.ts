type Hear = (error: unknown, fatal: boolean, passOn: () => void) => void;

const uncaught: Hear[] = [];
const unhandled: ((why: unknown) => void)[] = [];

export const onUncaught = (hear: Hear) => void uncaught.push(hear);
export const onUnhandled = (hear: (why: unknown) => void) => void unhandled.push(hear);

export const restartFor = (_error: Error) => false;

/** For tests: an error that nothing caught. Resolves when it has been passed on to the platform. */
export const throwUncaught = (error: unknown, fatal = false) =>
  Promise.all(uncaught.map((hear) => new Promise<void>((passOn) => hear(error, fatal, passOn))));

export const rejectUnhandled = (why: unknown) => unhandled.forEach((hear) => hear(why));
