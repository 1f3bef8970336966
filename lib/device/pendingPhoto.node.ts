/** For tests: what the phone has to hand over. */
export const pending: string[] = [];

export const takePending = async () => pending.shift() ?? null;
