const [front, back] = [new Set<() => void>(), new Set<() => void>()];

const follow = (listeners: Set<() => void>) => (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

export const onForeground = follow(front);
export const onBackground = follow(back);

/** For tests: brings the app to the front. */
export const comeToFront = () => [...front].forEach((listener) => listener());
/** For tests: the farmer turns to another app. */
export const goToBack = () => [...back].forEach((listener) => listener());
