import { AppState, PermissionsAndroid, Platform } from 'react-native';
import { BleErrorCode, BleManager, ScanMode, State, type BleError, type Device } from 'react-native-ble-plx';
import { sharedScan } from './sharedScan';

/** How Bluetooth stands. 'silent': the phone didn't say in time. */
export type Bluetooth = 'on' | 'off' | 'refused' | 'unsupported' | 'silent';
/** A device as it advertises itself: `rssi` is the strength of its signal, in dBm. */
export type BleDevice = { id: string; name: string | null; rssi: number | null };
/** Something that a connected device said, or had to read. Both names are UUIDs in lower case. */
export type BleValue = { service: string; characteristic: string; base64: string };
export type BleListener = { onValue: (value: BleValue) => void; onDrop: () => void };

/** How long the phone may take to say how its Bluetooth stands, in milliseconds. */
const PATIENCE = 6000;

// One for the whole app, and never destroyed: that would cut off every device of every screen.
let manager: BleManager | undefined;
const radio = () => (manager ??= new BleManager());

/** Whether Bluetooth can be used. Asks the farmer for leave first if they were never asked. */
export async function bluetooth(): Promise<Bluetooth> {
  try {
    if (!(await mayUse())) return 'refused';
    return MEANS[await settledState()] ?? 'silent';
  } catch {
    return 'unsupported'; // the app was built without it
  }
}

const MEANS: { [state in State]?: Bluetooth } = {
  [State.PoweredOn]: 'on',
  [State.PoweredOff]: 'off',
  [State.Unauthorized]: 'refused',
  [State.Unsupported]: 'unsupported',
};

/** An iPhone asks by itself. Android doesn't, and says "PoweredOn" to an app that may not use it. */
async function mayUse() {
  if (Platform.OS !== 'android') return true;
  const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT, ACCESS_FINE_LOCATION } = PermissionsAndroid.PERMISSIONS;
  const needed = Platform.Version >= 31 ? [BLUETOOTH_SCAN, BLUETOOTH_CONNECT] : [ACCESS_FINE_LOCATION];
  const answers = await PermissionsAndroid.requestMultiple(needed);
  return needed.every((one) => answers[one] === PermissionsAndroid.RESULTS.GRANTED);
}

const settledState = () =>
  new Promise<State>((tell) => {
    const central = radio();
    const settle = (state: State) => {
      clearTimeout(timer);
      subscription.remove();
      tell(state);
    };
    // An iPhone says nothing while it asks the farmer for leave, and the app isn't active meanwhile.
    const giveUp = () => {
      if (AppState.currentState === 'active') settle(State.Unknown);
      else timer = setTimeout(giveUp, PATIENCE);
    };
    let timer = setTimeout(giveUp, PATIENCE);
    const subscription = central.onStateChange(
      (state) => state !== State.Unknown && state !== State.Resetting && settle(state),
      true,
    );
  });

/** Why a phone stops looking for devices, where the farmer can do something about it. */
const NO_SCAN: { [code in BleErrorCode]?: string } = {
  [BleErrorCode.BluetoothPoweredOff]: 'Bluetooth is off on this phone.',
  [BleErrorCode.LocationServicesDisabled]: 'Turn on Location in this phone’s settings: it finds no devices without.',
  [BleErrorCode.ScanStartFailed]: 'This phone won’t look again so soon. Try again in half a minute.',
};

/**
 * Tells of each device that is heard, until the function that it gives is called. Any number of screens may listen at
 * once: the phone itself scans as long as one of them does. After an error nothing more is heard.
 */
export const scanForDevices = sharedScan({
  bluetooth,
  async start(onDevice, onError) {
    const fail = ({ errorCode, message }: BleError) => onError(new Error(NO_SCAN[errorCode] ?? message));
    // The slower modes listen for a tenth of the time, and miss what advertises itself seldom.
    const scan = radio().startDeviceScan(null, { scanMode: ScanMode.LowLatency }, (error, device) => {
      if (error) fail(error);
      else if (device) onDevice({ id: device.id, name: device.name || device.localName, rssi: device.rssi });
    });
    await scan.catch(fail);
  },
  stop: async () => radio().stopDeviceScan(),
});

type Hold = { stops: (() => void)[] };
const holds = new Map<string, Hold>();

/**
 * Connects to a device and hands over all that it says: every value that it sends by itself, and once each that can be
 * read. Where any step fails the device is let go, and the error says why. `onDrop` tells that it went away by itself.
 */
export async function listenToDevice(id: string, { onValue, onDrop }: BleListener, timeout: number) {
  const mine: Hold = { stops: [] };
  holds.set(id, mine);
  const isMine = () => holds.get(id) === mine;
  try {
    const device = await radio().connectToDevice(id, { timeout });
    if (!isMine()) throw new Error('The device was let go.');
    const watch = device.onDisconnected(() => {
      if (!isMine()) return;
      letGo(id);
      onDrop();
    });
    mine.stops.push(() => watch.remove());
    await hearAll(device, mine, (value) => isMine() && onValue(value));
    if (!isMine()) throw new Error('The device went away.');
  } catch (error) {
    // Where someone else has asked for the device meanwhile, it's theirs.
    if (isMine() || !holds.has(id)) void releaseDevice(id).catch(() => {});
    throw error;
  }
}

/** How many bytes an iPhone asks a device to send at a time. */
const AT_A_TIME = 185;

async function hearAll(device: Device, { stops }: Hold, onValue: (value: BleValue) => void) {
  // Android asks for no more than 20 by itself. A device may refuse, and then sends what is longer in pieces.
  device.requestMTU(AT_A_TIME).catch(() => {});
  await device.discoverAllServicesAndCharacteristics();
  for (const service of await device.services())
    for (const characteristic of await service.characteristics()) {
      const hear = (value?: string | null) =>
        value &&
        onValue({
          service: service.uuid.toLowerCase(),
          characteristic: characteristic.uuid.toLowerCase(),
          base64: value,
        });
      if (characteristic.isNotifiable || characteristic.isIndicatable) {
        const subscription = characteristic.monitor((_error, said) => hear(said?.value));
        stops.push(() => subscription.remove());
      }
      if (characteristic.isReadable)
        characteristic.read().then(
          ({ value }) => hear(value),
          () => {},
        );
    }
}

function letGo(id: string) {
  const stops = holds.get(id)?.stops ?? [];
  holds.delete(id);
  for (const stop of stops) stop();
}

/** Ends a connection, or the attempt at one. From here on nothing of it is heard, whether or not the phone manages. */
export async function releaseDevice(id: string) {
  letGo(id);
  await radio().cancelDeviceConnection(id);
}
