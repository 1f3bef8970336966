const listeners = new Set<() => void>();
let offline = false;

export const isOffline = async () => offline;

export const ipAddress = async (): Promise<string | null> => '192.168.1.23';

export function onSignal(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** For tests: takes the connection away, or brings it back. What is sent meanwhile still arrives. */
export function setOffline(value: boolean) {
  offline = value;
  if (!offline) for (const listener of listeners) listener();
}
