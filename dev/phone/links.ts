import { createConnection, type Socket } from 'node:net';
import { standIn } from './native';

/** What the native side tells the app, by the name of the event. */
type Tell = (event: string, news: unknown) => void;

/** The native modules that reach other devices. */
export const deviceLinks = (tell: Tell): Record<string, object> => ({
  BlePlx: bluetooth(tell),
  TcpSockets: sockets(tell),
  PermissionsAndroid: standIn({
    requestMultiplePermissions: async (asked: string[]) => Object.fromEntries(asked.map((one) => [one, 'granted'])),
  }),
});

const SCALE = { id: 'AA:BB:CC:DD:EE:FF', name: 'Tru-Test S3', rssi: -50 };
const said = (id: number, service: string, uuid: string, more: object) => ({ id, uuid, serviceUUID: service, ...more });
const BATTERY = said(3, '0000180f-0000', '00002a19-0000', { isReadable: true, value: btoa('9') });
/** 450 kg, and standing still. */
const S3_FRAME = btoa(`\x04\x28\x23${'\0'.repeat(12)}`);
const WEIGHT = said(4, '0000181d-0000', '00002a9d-0000', { isNotifiable: true, value: S3_FRAME });

/** Bluetooth, with one weigh scale in reach. */
function bluetooth(tell: Tell) {
  const monitors = new Map<string, () => void>();
  const events = ['ScanEvent', 'ReadEvent', 'StateChangeEvent', 'DisconnectionEvent'];
  return standIn({
    ...Object.fromEntries(events.map((event) => [event, event])),
    state: async () => 'PoweredOn',
    startDeviceScan: async () => tell('ScanEvent', [null, SCALE]),
    isDeviceConnected: async () => false,
    connectToDevice: async () => SCALE,
    discoverAllServicesAndCharacteristicsForDevice: async () => SCALE,
    servicesForDevice: async () => [BATTERY, WEIGHT].map(({ serviceUUID }, id) => ({ id, uuid: serviceUUID })),
    characteristicsForService: async (id: number) => [[BATTERY], [WEIGHT]][id],
    readCharacteristic: async () => BATTERY,
    monitorCharacteristic: (_id: number, transaction: string) =>
      new Promise<void>((end) => {
        const timer = setInterval(() => tell('ReadEvent', [null, WEIGHT, transaction]), 100);
        monitors.set(transaction, () => end(clearInterval(timer)));
      }),
    cancelTransaction: async (transaction: string) => monitors.get(transaction)?.(),
    cancelDeviceConnection: async () => SCALE,
  });
}

/** Real connections. To end one that the native side doesn't know of ends the whole app on Android. */
function sockets(tell: Tell) {
  const open = new Map<number, Socket>();
  const end = (id: number) => {
    if (!open.has(id)) throw new Error(`No socket with id ${id}`);
    open.get(id)!.destroy();
  };
  return standIn({
    end,
    destroy: end,
    connect(id: number, host: string, port: number) {
      const socket = createConnection({ host, port });
      socket.on('connect', () => {
        open.set(id, socket);
        tell('connect', { id, connection: {} });
      });
      socket.on('data', (bytes) => tell('data', { id, data: bytes.toString('base64') }));
      socket.on('end', () => tell('end', { id }));
      socket.on('error', (error) => {
        open.set(id, socket);
        tell('error', { id, error: error.message });
      });
      socket.on('close', (hadError) => tell('close', { id, hadError }));
    },
  });
}
