const listeners = new Set<() => void>();
let offline = false;

export const isOffline = async () => offline;
export const onSignal = (listener: () => void) => void listeners.add(listener);

/** For tests: takes the connection away, or brings it back. What is sent meanwhile still arrives. */
export function setOffline(value: boolean) {
  offline = value;
  if (!offline) for (const listener of listeners) listener();
}
