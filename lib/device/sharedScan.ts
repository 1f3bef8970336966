import type { BleDevice, Bluetooth } from './ble';

type Listener = { onDevice: (device: BleDevice) => void; onError: (error: Error) => void };
type Radio = {
  bluetooth: () => Promise<Bluetooth>;
  start: (onDevice: Listener['onDevice'], onError: Listener['onError']) => Promise<unknown>;
  stop: () => Promise<unknown>;
};

/** One scan of the phone's for all who listen: it begins with the first of them and ends with the last. */
export function sharedScan({ bluetooth, start, stop }: Radio) {
  const listeners = new Set<Listener>();
  const heard = new Map<string, BleDevice>();
  let scan: object | undefined;

  async function begin() {
    const mine = (scan = {});
    const fail = (error: Error) => {
      if (scan !== mine) return;
      const told = [...listeners];
      listeners.clear();
      end();
      for (const { onError } of told) onError(error);
    };
    const state = await bluetooth();
    if (scan !== mine) return;
    if (state !== 'on') return fail(new Error(`Bluetooth is ${state}.`));
    await start((device) => {
      if (scan !== mine) return;
      heard.set(device.id, device);
      for (const { onDevice } of [...listeners]) onDevice(device);
    }, fail).catch(fail);
  }

  function end() {
    scan = undefined;
    heard.clear();
    stop().catch(() => {}); // Bluetooth went off meanwhile
  }

  return (onDevice: Listener['onDevice'], onError: Listener['onError'] = () => {}) => {
    const listener = { onDevice, onError };
    listeners.add(listener);
    if (scan) {
      // An iPhone tells of each device once in a scan, so whoever comes later is told what was heard before.
      const before = [...heard.values()];
      queueMicrotask(() => before.forEach((device) => listeners.has(listener) && onDevice(device)));
    } else void begin();
    return () => void (listeners.delete(listener) && !listeners.size && end());
  };
}
