import { bluetooth, type Bluetooth } from '@/lib/device/ble';
import { onApple } from '@/lib/weighing/onApple';
import { forgetReading, setState, type ScaleState } from './scaleNews';

/** The link to the scale does one thing at a time: searches, or connects and stays connected. */

/** What ends the thing that it does. */
let running: (() => unknown)[] = [];

/** Ends what was under way or connected, of which nothing is heard from here on, and makes room for what begins. */
export function begin(state: ScaleState) {
  const ended = Promise.all(running.map((end) => end()));
  const ends: typeof running = (running = []);
  const isOn = () => running === ends;
  forgetReading();
  setState(state);
  return {
    ended,
    isOn,
    onEnd: (...more: typeof running) => void ends.push(...more),
    /** Sets the state, unless something else has begun. */
    set: (next: ScaleState) => void (isOn() && setState(next)),
    fail: (error: unknown, name?: string) => {
      const why = error instanceof Error ? error.message : String(error);
      if (isOn()) setState({ status: 'error', name, error: why });
    },
  };
}
export type Turn = ReturnType<typeof begin>;

/** Where to turn Bluetooth on, and where to allow it, by the phone's own names. */
const ON_APPLE = ['Control Centre', 'iPhone Settings → Tavrel → Bluetooth'];
const ELSEWHERE = ['its settings', 'Settings → Apps → Tavrel → Permissions'];

/** Fails, in words for the farmer, where Bluetooth can't be used. */
export async function needBluetooth() {
  const state = await bluetooth();
  const [switchedOn, allowed] = onApple() ? ON_APPLE : ELSEWHERE;
  const why: Record<Exclude<Bluetooth, 'on'>, string> = {
    off: `Bluetooth is off on this phone — turn it on in ${switchedOn}.`,
    refused: `Tavrel isn't allowed to use Bluetooth — ${allowed}.`,
    unsupported: "This phone can't do Bluetooth Low Energy.",
    silent: "Bluetooth didn't start — close Tavrel fully and open it again.",
  };
  if (state !== 'on') throw new Error(why[state]);
}
