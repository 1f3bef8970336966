const listeners = new Set<() => void>();
let offline = false;

export const isOffline = async () => offline;

/** For tests: the phone's address. */
export const own: { ip: string | null } = { ip: '192.168.1.23' };
export const ipAddress = async () => own.ip;

export function onSignal(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** For tests: takes the connection away, or brings it back. What is sent meanwhile still arrives. */
export function setOffline(value: boolean) {
  offline = value;
  if (!offline) for (const listener of listeners) listener();
}
