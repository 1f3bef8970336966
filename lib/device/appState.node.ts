const listeners = new Set<() => void>();

export function onForeground(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** For tests: brings the app to the front. */
export const comeToFront = () => [...listeners].forEach((listener) => listener());
