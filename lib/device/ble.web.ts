import type { BleDevice, BleListener, Bluetooth } from './ble';

/** A browser has no Bluetooth that could look for devices. */
export const bluetooth = async (): Promise<Bluetooth> => 'unsupported';

export function scanForDevices(_onDevice: (device: BleDevice) => void, onError?: (error: Error) => void) {
  let listens = true;
  queueMicrotask(() => listens && onError?.(new Error('Bluetooth is unsupported.')));
  return () => void (listens = false);
}

export const listenToDevice = async (_id: string, _listener: BleListener, _timeout: number): Promise<void> => {
  throw new Error('Bluetooth is unsupported.');
};
export const releaseDevice = async (_id: string) => {};
