import type { BleDevice, BleListener, BleValue, Bluetooth } from './ble';
import { sharedScan } from './sharedScan';

/** A device that a test plays. It connects, and lets go, at once, unless `connect` and `release` say otherwise. */
export type PlayedDevice = BleDevice & {
  reads?: BleValue[];
  connect?: () => Promise<unknown>;
  release?: () => Promise<unknown>;
};

/** For tests: the phone's Bluetooth, and the devices that a scan hears at once. */
export const air = {
  bluetooth: 'on' as Bluetooth,
  near: [] as PlayedDevice[],
  isScanning: false,
  connected: new Map<string, BleListener>(),
};

let hear: { onDevice: (device: BleDevice) => void; onError: (error: Error) => void } | undefined;

/** For tests: a device advertises itself, once more or only now. */
export const advertise = ({ id, name, rssi }: BleDevice) => hear?.onDevice({ id, name, rssi });
/** For tests: the phone's scan fails, as when Bluetooth is turned off. */
export const breakScan = (message: string) => hear?.onError(new Error(message));
/** For tests: a connected device says something. */
export const say = (id: string, service: string, characteristic: string, bytes: string | number[]) =>
  air.connected.get(id)?.onValue({ service, characteristic, base64: Buffer.from(bytes as string).toString('base64') });
/** For tests: a connected device goes away by itself. */
export function drop(id: string) {
  const listener = air.connected.get(id);
  air.connected.delete(id);
  listener?.onDrop();
}

export const bluetooth = async () => air.bluetooth;

export const scanForDevices = sharedScan({
  bluetooth,
  async start(onDevice, onError) {
    air.isScanning = true;
    hear = { onDevice, onError };
    air.near.forEach(advertise);
  },
  async stop() {
    air.isScanning = false;
    hear = undefined;
  },
});

/** Devices that are to be connected, or are. */
const wanted = new Set<string>();
const played = (id: string) => air.near.find((device) => device.id === id);

export async function listenToDevice(id: string, listener: BleListener, timeout: number) {
  const device = played(id);
  if (!device) {
    await new Promise((end) => setTimeout(end, timeout));
    throw new Error('Operation timed out');
  }
  wanted.add(id);
  await device.connect?.();
  if (!wanted.has(id)) throw new Error('Operation was cancelled');
  air.connected.set(id, listener);
  for (const value of device.reads ?? []) listener.onValue(value);
}

export async function releaseDevice(id: string) {
  wanted.delete(id);
  air.connected.delete(id);
  await played(id)?.release?.();
}
