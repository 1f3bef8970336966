import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { startWeighHead, type WeighHead } from '@/dev/scale/weighHead';
import { advertise, air, breakScan, drop, say, type PlayedDevice } from '@/lib/device/ble.node';
import { build } from '@/lib/device/build';
import { own } from '@/lib/device/network.node';
import { write } from '@/lib/store/db';
import {
  connect,
  connectWifi,
  currentReading,
  disconnect,
  findOnWifi,
  listen,
  recentRaw,
  savedScale,
  scaleState,
  scan,
  type ScaleState,
} from './scaleLink';

freshFarm();

let states: ScaleState[] = [];
let heads: WeighHead[] = [];
let stop = () => {};
beforeEach(() => {
  states = [];
  stop = listen({ onState: (state) => states.push(state) });
});
afterEach(async () => {
  vi.useRealTimers();
  await disconnect();
  stop();
  Object.assign(air, { bluetooth: 'on', near: [] });
  own.ip = '192.168.1.23';
  build.osFamily = 'Android';
  await Promise.all(heads.splice(0).map((head) => head.stop()));
});

const device = (id: string, more: Partial<PlayedDevice> = {}) => ({ id, name: `Scale ${id}`, rssi: -50, ...more });
const UART = ['0000ffe0-0000', '0000ffe1-0000'] as const;
const never = () => new Promise<never>(() => {});
const connected = () => [...air.connected.keys()];

/** A weigh head that says only what it is told. */
async function quietHead(port?: number) {
  const head = await startWeighHead({ port, talks: false });
  heads.push(head);
  return head;
}

test('a scan puts the likeliest scales first, and the nearest of those', async () => {
  vi.useFakeTimers();
  air.near = [
    { id: 'phone', name: "Ann's phone", rssi: -50 },
    { id: 'AA:BB:12:34', name: null, rssi: -40 },
    { id: 's3', name: 'Tru-Test S3', rssi: -80 },
    { id: 'far', name: null, rssi: null },
  ];
  const seen: number[] = [];
  const found = scan(10, (so) => seen.push(so.length));
  await vi.advanceTimersByTimeAsync(9999);
  advertise({ id: 's3', name: 'Tru-Test S3', rssi: -70 });
  expect(scaleState()).toEqual({ status: 'scanning' });
  await vi.advanceTimersByTimeAsync(1);
  expect(await found).toEqual([
    { id: 's3', name: 'Tru-Test S3', rssi: -70 },
    { id: 'AA:BB:12:34', name: 'Unnamed device 12:34', rssi: -40 },
    { id: 'phone', name: "Ann's phone", rssi: -50 },
    { id: 'far', name: 'Unnamed device far', rssi: -100 },
  ]);
  expect(seen).toEqual([1, 2, 3, 4, 4]);
  expect(states.map(({ status }) => status)).toEqual(['scanning', 'idle']);
  expect(air.isScanning).toBe(false);
});

test.each([
  ['off', 'iOS', 'Bluetooth is off on this phone — turn it on in Control Centre.'],
  ['off', 'Android', 'Bluetooth is off on this phone — turn it on in its settings.'],
  ['refused', 'iOS', "Tavrel isn't allowed to use Bluetooth — iPhone Settings → Tavrel → Bluetooth."],
  ['unsupported', 'iOS', "This phone can't do Bluetooth Low Energy."],
  ['silent', 'iOS', "Bluetooth didn't start — close Tavrel fully and open it again."],
] as const)('with Bluetooth %s a phone with %s says what to do', async (bluetooth, osFamily, error) => {
  air.bluetooth = bluetooth;
  build.osFamily = osFamily;
  expect(await scan()).toEqual([]);
  expect(scaleState()).toEqual({ status: 'error', error });
  await connect('a', 'Scale a');
  expect(scaleState()).toEqual({ status: 'error', name: 'Scale a', error });
});

test('a scan that the phone ends says why at once, and finds nothing where nothing is', async () => {
  const broken = scan();
  await expect.poll(() => air.isScanning).toBe(true);
  breakScan('Bluetooth went off');
  expect(await broken).toEqual([]);
  expect(scaleState()).toEqual({ status: 'error', error: 'Bluetooth went off' });
  expect(await scan(0.01)).toEqual([]);
  expect(scaleState()).toEqual({ status: 'idle' });
});

test('a device that is connected is read and remembered, and may drop', async () => {
  const battery = { service: '0000180f-0000', characteristic: '00002a19-0000', base64: 'OQ==' };
  air.near = [device('a', { reads: [battery] })];
  await connect('a', 'Scale a');
  expect(scaleState()).toEqual({ status: 'connected', name: 'Scale a' });
  expect(currentReading()).toBeNull();
  expect(recentRaw().at(-1)).toMatchObject({ hex: '39' });
  say('a', ...UART, '452.3 kg');
  expect(currentReading()).toEqual({ kg: 452.5, steady: false, how: 'text with kg' });
  say('a', ...UART, 'UK341234100001  1052'); // a longer text comes in pieces
  say('a', ...UART, '.5 KG');
  expect(currentReading()).toEqual({ kg: 1052.5, steady: true, how: 'recorded with the tag' });
  expect(await savedScale()).toEqual({ id: 'a', name: 'Scale a' });
  drop('a');
  expect(scaleState()).toEqual({ status: 'idle', name: 'Scale a' });
  expect(currentReading()?.kg).toBe(1052.5);
  await disconnect();
  expect([scaleState(), currentReading()]).toEqual([{ status: 'idle' }, null]);
});

test('a scale that works is no error because it could not be saved', async () => {
  await write((db) => db.run(`CREATE TRIGGER full BEFORE INSERT ON meta BEGIN SELECT RAISE(ABORT, 'disk full'); END`));
  air.near = [device('a')];
  await connect('a', 'Scale a');
  expect(scaleState()).toEqual({ status: 'connected', name: 'Scale a' });
  expect(await savedScale()).toBeNull();
});

test('of two connections the later stands, and nothing of the first is heard', async () => {
  let answer: (() => void) | undefined;
  air.near = [device('a', { connect: () => new Promise<void>((now) => (answer = now)) }), device('b'), device('c')];
  const first = connect('a', 'Scale a');
  await expect.poll(() => answer).toBeDefined();
  await connect('b', 'Scale b');
  answer!();
  await first;
  expect(connected()).toEqual(['b']);
  expect(scaleState()).toEqual({ status: 'connected', name: 'Scale b' });

  const old = air.connected.get('b')!;
  await connect('c', 'Scale c');
  old.onValue({ service: UART[0], characteristic: UART[1], base64: btoa('452.5 kg') });
  old.onDrop();
  expect(currentReading()).toBeNull();
  expect(scaleState()).toEqual({ status: 'connected', name: 'Scale c' });
});

test('a device that is out of reach is an error, and one that keeps hold is asked twice to let go', async () => {
  vi.useFakeTimers();
  const far = connect('far', 'Far');
  await vi.advanceTimersByTimeAsync(15_000);
  await far;
  const error = "Far didn't answer. Is it switched on, and close to this phone?";
  expect(scaleState()).toEqual({ status: 'error', name: 'Far', error });

  const release = vi.fn(never);
  air.near = [device('a', { release })];
  await connect('a', 'Scale a');
  const gone = disconnect();
  expect(scaleState()).toEqual({ status: 'idle' });
  await vi.advanceTimersByTimeAsync(3999);
  expect(release).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  await gone;
  expect(release).toHaveBeenCalledTimes(2);
});

test('connecting ends a scan, and a scan ends a connection', async () => {
  air.near = [device('a')];
  const scanned = scan();
  await expect.poll(() => air.isScanning).toBe(true);
  await connect('a', 'Scale a');
  expect(await scanned).toHaveLength(1); // without the ten seconds
  expect(air.isScanning).toBe(false);
  expect(scaleState().status).toBe('connected');
  await Promise.all([scan(10), scan(0.01)]);
  expect(scaleState()).toEqual({ status: 'idle' });
  expect(connected()).toEqual([]);
});

test('a weigh head on Wi-Fi is read, lost, and found again by what was saved', async () => {
  const head = await quietHead();
  const tags: string[] = [];
  const stopTags = listen({ onTag: (tag) => tags.push(tag) });
  await connectWifi('127.0.0.1', head.port, 'TW-3');
  const here = { status: 'connected', name: 'TW-3 (WiFi)' };
  expect(scaleState()).toEqual(here);
  await expect.poll(() => head.phones()).toBe(1);
  head.record('UK341234100017', 452.5);
  await expect.poll(() => currentReading()).toMatchObject({ kg: 452.5, steady: true });
  head.send('453');
  await expect.poll(() => currentReading()).toMatchObject({ kg: 453, how: 'text' });
  expect(recentRaw().at(-1)).toMatchObject({ service: 'wifi', characteristic: `tcp:${head.port}`, text: '453' });

  head.breakLine();
  await expect.poll(() => scaleState()).toMatchObject({ status: 'idle', name: 'TW-3 (WiFi)' });
  const saved = (await savedScale())!;
  expect(saved).toEqual({ id: `wifi:127.0.0.1:${head.port}`, name: 'TW-3 (WiFi)' });
  await connect(saved.id, saved.name);
  expect(scaleState()).toEqual(here);
  await expect.poll(() => head.phones()).toBe(1);
  head.sendTag('UK341234100018');
  await expect.poll(() => tags).toEqual(['UK341234100017', 'UK341234100018']);
  stopTags();

  await disconnect();
  await expect.poll(() => head.phones()).toBe(0);
  await head.stop();
  heads = [];
  await connect(saved.id, saved.name);
  const error = `Nothing answered at 127.0.0.1:${head.port}. Is it switched on, and this phone on its WiFi?`;
  expect(scaleState()).toEqual({ status: 'error', name: 'TW-3 (WiFi)', error });
});

test('a connection that comes too late is hung up', async () => {
  const head = await quietHead();
  for (const turns of [0, 1, 5, 20]) {
    const late = connectWifi('127.0.0.1', head.port);
    for (let i = 0; i < turns; i++) await new Promise(setImmediate);
    await disconnect();
    await late;
    expect(scaleState()).toEqual({ status: 'idle' });
    await expect.poll(() => head.phones()).toBe(0);
  }
});

test('an animal that steps on is weighed once it stands', async () => {
  const head = await startWeighHead();
  heads.push(head);
  await connectWifi('127.0.0.1', head.port);
  const kilos: number[] = [];
  const end = listen({ onReading: ({ kg, steady }) => steady && kilos.push(kg) });
  head.putOn(452.5);
  await expect.poll(() => kilos.length).toBeGreaterThan(0);
  end();
  expect(kilos[0]).toBe(452.5);
});

test('a weigh head is found at the gateway of its own Wi-Fi', async () => {
  own.ip = '127.0.0.9';
  let head: WeighHead | undefined;
  for (const port of [9001, 10001, 4001, 7000, 8001, 12345]) head ??= await quietHead(port).catch(() => undefined);
  expect(await findOnWifi()).toContainEqual({ host: '127.0.0.1', port: head!.port });
  expect(scaleState()).toEqual({ status: 'idle' });
});

test('without Wi-Fi, or with nobody there, the search says so', async () => {
  own.ip = null;
  expect(await findOnWifi()).toEqual([]);
  const join = "This phone isn't on WiFi. Join the weigh bars' WiFi in Settings, then come back.";
  expect(scaleState()).toEqual({ status: 'error', error: join });
  own.ip = '224.0.0.9'; // no address of that kind can be connected to
  expect(await findOnWifi()).toEqual([]);
  const check = 'Check Enable Hotspot is ticked on the weigh bars, or type its address below.';
  expect(scaleState()).toEqual({ status: 'error', error: `Nothing answered at 224.0.0.1. ${check}` });
});
