import { readObject } from '@/lib/base/json';
import { listenToDevice, releaseDevice } from '@/lib/device/ble';
import { net } from '@/lib/device/tcp';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { bytesOf } from './frames';
import { lineCutter } from './lineCutter';
import { feedBytes, scaleState } from './scaleNews';
import { begin, needBluetooth } from './scaleTurn';
import { valueJoiner } from './valueJoiner';

/**
 * The one link between the phone and a weigh scale. It lives as long as the app, whichever screen is open. Nothing here
 * fails: how it went stands in `scaleState`.
 */
export { findOnWifi, scan, type FoundHead, type FoundScale } from './findScales';
export { currentReading, forgetTag, isSilent, listen, rawLog, recentRaw, scaleState } from './scaleNews';
export type { RawFrame, ScaleListener, ScaleReading, ScaleState } from './scaleNews';

/** Whether weigh heads on Wi-Fi can be reached at all. */
export const wifiAvailable = !!net;

/** How long connecting over Bluetooth may take, and letting go, in milliseconds. */
const CONNECT = 15_000;
const RELEASE = 4000;

/** Drops whatever is connected. */
export const disconnect = async () => void (await begin({ status: 'idle' }).ended);

/** Connects to a scale that was found or saved. */
export async function connect(id: string, name: string) {
  const [, host, port] = /^wifi:(.+):(\d+)$/.exec(id) ?? [];
  if (host) return connectWifi(host, Number(port), name.replace(/ \(WiFi\)$/, ''));

  const turn = begin({ status: 'connecting', name });
  const values = valueJoiner((...said) => turn.isOn() && feedBytes(...said));
  const onDrop = () => scaleState().status === 'connected' && turn.set({ status: 'idle', name });
  try {
    await turn.ended;
    await needBluetooth();
    if (!turn.isOn()) return;
    turn.onEnd(values.stop, () => release(id));
    await listenToDevice(id, { onValue: values.take, onDrop }, CONNECT).catch(() => {
      throw new Error(`${name} didn't answer. Is it switched on, and close to this phone?`);
    });
    if (!turn.isOn()) return;
    turn.set({ status: 'connected', name });
    await remember(id, name);
  } catch (error) {
    turn.fail(error, name);
  }
}

/** Lets a device go. One that doesn't answer is asked once more, and not waited for. */
async function release(id: string) {
  const late = new Promise((_, fail) => setTimeout(fail, RELEASE));
  await Promise.race([releaseDevice(id), late]).catch(() => void releaseDevice(id).catch(() => {}));
}

/** Connects to a weigh head on Wi-Fi. */
export async function connectWifi(host: string, port: number, label = 'Indicator') {
  if (!net) return;
  const name = `${label} (WiFi)`;
  const turn = begin({ status: 'connecting', name });
  try {
    await turn.ended;
    if (!turn.isOn()) return;
    const id = await net.open(host, port);
    if (!turn.isOn()) return void hangUp(id);
    const lines = lineCutter((line) => turn.isOn() && feedBytes('wifi', `tcp:${port}`, line));
    const data = net.addListener('onData', (event) => event.id === id && lines.take(bytesOf(event.base64)));
    const close = net.addListener('onClose', (event) => {
      if (event.id === id) turn.set({ status: 'idle', name, error: event.error || undefined });
    });
    turn.onEnd(() => [data, close].forEach((subscription) => subscription.remove()));
    turn.onEnd(lines.stop, () => void hangUp(id));
    turn.set({ status: 'connected', name });
    await remember(`wifi:${host}:${port}`, name);
  } catch (error) {
    turn.fail(error, name);
  }
}

async function hangUp(id: unknown) {
  try {
    await net?.close(id);
  } catch {
    // it was closed already
  }
}

/** A scale that works isn't given up because it couldn't be saved. */
const remember = (id: string, name: string) => setMeta('scaleDevice', JSON.stringify({ id, name })).catch(() => {});

/** The scale that was connected last. */
export async function savedScale(): Promise<{ id: string; name: string } | null> {
  const { id, name } = readObject<{ id: unknown; name: unknown }>(await metaOrNone('scaleDevice'));
  return typeof id === 'string' && typeof name === 'string' ? { id, name } : null;
}
