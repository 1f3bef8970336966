import { scanForDevices, type BleDevice } from '@/lib/device/ble';
import { net } from '@/lib/device/tcp';
import { onApple } from '@/lib/weighing/onApple';
import { begin, needBluetooth, type Turn } from './scaleTurn';
import { mayBeScale } from './scaleWords';

/** `rssi` is the strength of its signal, in dBm. */
export type FoundScale = { id: string; name: string; rssi: number };
export type FoundHead = { host: string; port: number };

const SHOWN = 15;

/** Looks for scales, the likeliest first, and tells of what it has found so far. */
export async function scan(seconds = 10, onProgress?: (found: FoundScale[]) => void): Promise<FoundScale[]> {
  const turn = begin({ status: 'scanning' });
  const heard = new Map<string, FoundScale>();
  try {
    await needBluetooth();
    if (turn.isOn())
      await hearDevices(turn, seconds * 1000, ({ id, name, rssi }) => {
        heard.set(id, { id, name: name || `Unnamed device ${id.slice(-5)}`, rssi: rssi ?? -100 });
        onProgress?.(likeliestFirst(heard));
      });
    turn.set({ status: 'idle' });
  } catch (error) {
    turn.fail(error);
  }
  return likeliestFirst(heard);
}

/** Ends when the time is up, or at once when something else begins or the phone can't go on. */
const hearDevices = (turn: Turn, time: number, onDevice: (device: BleDevice) => void) =>
  new Promise<void>((done, fail) => {
    const end = () => {
      stop();
      clearTimeout(timer);
      done();
    };
    const timer = setTimeout(end, time);
    const stop = scanForDevices(onDevice, fail);
    turn.onEnd(end);
  });

const likeliestFirst = (heard: Map<string, FoundScale>) =>
  [...heard.values()]
    .sort((a, b) => Number(mayBeScale(b.name)) - Number(mayBeScale(a.name)) || b.rssi - a.rssi)
    .slice(0, SHOWN);

/** Where weigh heads are known to listen. */
const PORTS = [
  20108, 5000, 5001, 8000, 8080, 8888, 9000, 9001, 10001, 4001, 4000, 2000, 23, 80, 502, 3000, 6000, 7000, 8001, 8081,
  9100, 10000, 12345, 50000,
];
/** How long one of them may take to answer, in milliseconds. */
const PATIENCE = 1500;

/** Looks for a weigh head whose own Wi-Fi the phone has joined. */
export async function findOnWifi(): Promise<FoundHead[]> {
  if (!net) return [];
  const turn = begin({ status: 'scanning' });
  try {
    const { ip } = await net.wifiAddress();
    const settings = onApple() ? 'iPhone Settings' : 'Settings';
    if (!ip) throw new Error(`This phone isn't on WiFi. Join the weigh bars' WiFi in ${settings}, then come back.`);
    const host = ip.replace(/\d+$/, '1');
    const ports = await net.probe(host, PORTS, PATIENCE);
    const check = 'Check Enable Hotspot is ticked on the weigh bars, or type its address below.';
    if (!ports.length) throw new Error(`Nothing answered at ${host}. ${check}`);
    turn.set({ status: 'idle' });
    return ports.map((port) => ({ host, port }));
  } catch (error) {
    turn.fail(error);
    return [];
  }
}
