import { networkInterfaces } from 'node:os';
import { setTimeout as pause } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { makeFarm } from '@/dev/farm';
import { todayIso } from '@/lib/base/days';
import { startWeighHead } from './weighHead';

// Weighs the cattle of the farm that `npm start` shows, one after another, until it is stopped.
const { values } = parseArgs({
  args: process.argv.slice(3),
  options: {
    port: { type: 'string', default: '20108' },
    cattle: { type: 'string', default: '60' },
    /** Where its reader hangs: "on" the scales or "before" them. */
    read: { type: 'string', default: 'on' },
  },
});
const head = await startWeighHead({ port: Number(values.port) }).catch(() => startWeighHead()); // another one may have it
const addresses = Object.values(networkInterfaces())
  .flatMap((found) => found ?? [])
  .filter(({ family, internal }) => family === 'IPv4' && !internal)
  .map(({ address }) => `${address}:${head.port}`);
console.log(`A weigh head. With the app on a phone in the same Wi-Fi, under Weigh scales, tap "Gallagher TW-3? Connect over WiFi"
and "Find it", then type this address:`);
console.log(addresses.join('\n') || `127.0.0.1:${head.port} (this computer is on no network)`);
console.log('It weighs once a phone is connected, until you press Ctrl+C.');

const herd = makeFarm({ today: todayIso(), cattle: Number(values.cattle) }).animals.filter(
  ({ tag, status, species }) => tag && status === 'on_farm' && species === 'cattle',
);
type Way = [when: string, steps: (tag: string, kg: number, next: string) => Promise<void>];
/** On the scales a tag is read early or late, and the reader may hear the next one behind the gate. */
const ON: Way[] = [
  ['before', async (tag, kg) => (head.sendTag(tag), await pause(1500), head.putOn(kg), await pause(5000))],
  [
    'meanwhile, and the next one’s',
    async (tag, kg, next) => {
      head.putOn(kg);
      await pause(1000);
      head.sendTag(tag);
      await pause(500);
      head.sendTag(next);
      await pause(4000);
    },
  ],
  ['after', async (tag, kg) => (head.putOn(kg), await pause(4500), head.sendTag(tag), await pause(2000))],
  ['with it', async (tag, kg) => (head.putOn(kg), await pause(3500), head.record(tag, kg), await pause(1500))],
];
const BEFORE: Way[] = [
  [
    'behind the last one',
    async (_, kg, next) => (head.putOn(kg), await pause(2000), head.sendTag(next), await pause(3000)),
  ],
];
const WAYS = values.read === 'before' ? BEFORE : ON;

for (let i = 0; ; i++) {
  while (!head.phones()) await pause(500);
  const [tag = '', next = ''] = [i, i + 1].map((at) => String(herd[at % herd.length]!.tag));
  const kg = 300 + ((i * 37) % 400) / 2;
  const [when, steps] = WAYS[i % WAYS.length]!;
  console.log(`${tag}  ${kg.toFixed(1)} kg, the tag ${when}`);
  await steps(tag, kg, next);
  head.takeOff();
  await pause(3000);
}
