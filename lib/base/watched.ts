/** A value that screens follow: `listen` calls back after each change, until the function that it returns is called. */
export function watched<Value>(value: Value) {
  const listeners = new Set<() => void>();
  return {
    get: () => value,
    set(next: Value) {
      if (Object.is(next, value)) return;
      value = next;
      for (const listener of [...listeners]) listener();
    },
    listen(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
export type Watched<Value> = ReturnType<typeof watched<Value>>;
