/** For tests: how long the phone shook, each time. */
export const vibrations: number[] = [];

export const vibrate = (milliseconds: number) => void vibrations.push(milliseconds);
