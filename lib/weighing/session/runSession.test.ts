import { afterEach, expect, test, vi } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { startWeighHead, type WeighHead } from '@/dev/scale/weighHead';
import { withFault } from '@/dev/wholeOrNot';
import { todayHere } from '@/lib/base/days';
import { select } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import { connectWifi, disconnect, listen, scaleState } from '@/lib/weighing/scales/scaleLink';
import { feedBytes } from '@/lib/weighing/scales/scaleNews';
import { keptWeights } from './keptWeights';
import { openSession, runSession, type RunningSession } from './runSession';
import { add, begin } from './session';

freshFarm();

let head: WeighHead | undefined;
let stop = () => {};
afterEach(async () => {
  vi.useRealTimers();
  stop();
  await disconnect();
  await head?.stop();
  head = undefined;
});

const COUNT = 200;
const tagOf = (i: number) => `UK3492171${String(i).padStart(5, '0')}`;
const kgOf = (i: number) => (i < 0 ? 0 : 300 + ((i * 37) % 400) / 2);

/** Sends something, and waits until it has arrived. */
const sent = (send: () => unknown) =>
  new Promise<void>((resolve) => {
    const end = listen({ onRaw: () => (end(), resolve()) });
    send();
  });
const show = (kg: number) => sent(() => head!.send(`${kg.toFixed(1)} kg\r\n`));
const readTag = (i: number) => sent(() => head!.sendTag(tagOf(i)));
const pass = (ms: number) => vi.setSystemTime(Date.now() + ms);

async function settle(kg: number) {
  for (const swing of [20, -10, 0]) await show(kg + swing);
  pass(1600);
  await show(kg);
}
async function leave() {
  await show(0);
  pass(1000);
}

/** How a tag and a weight may come in; each begins with the last animal still on the scales. */
const WAYS: ((i: number, between?: () => Promise<void>) => Promise<void>)[] = [
  async (i) => {
    await readTag(i); // the next one waits behind the gate
    await settle(kgOf(i - 1)); // the last one shifts its feet
    await leave();
    await settle(kgOf(i));
  },
  async (i, between) => {
    await between?.();
    await leave();
    await readTag(i);
    await settle(kgOf(i));
  },
  async (i) => {
    await leave();
    await settle(kgOf(i));
    await readTag(i);
    await show(kgOf(i));
  },
  async (i) => {
    await leave();
    await settle(kgOf(i));
    await sent(() => head!.record(tagOf(i), kgOf(i)));
  },
];

test('each of 200 animals gets its own weight, once, though the link drops twice and the app ends', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-01T09:00') }); // in ten minutes; a session ends at midnight
  head = await startWeighHead({ talks: false });
  await keepAnimals(...Array.from({ length: COUNT }, (_, i) => ({ tag: tagOf(i) })));

  let session: RunningSession;
  const open = async () => {
    session = runSession(await openSession());
    stop = session.run();
    await connectWifi('127.0.0.1', head!.port);
    await expect.poll(() => head!.phones()).toBe(1);
  };
  const loseLink = async () => {
    head!.breakLine();
    await expect.poll(() => scaleState().status).toBe('idle');
    pass(20_000);
    await connectWifi('127.0.0.1', head!.port);
    await expect.poll(() => head!.phones()).toBe(1);
  };
  const endApp = async () => {
    stop();
    await disconnect();
    pass(20_000);
    await open();
  };
  const mishaps: Record<number, () => Promise<void>> = { 61: loseLink, 121: loseLink, 149: endApp };

  await open();
  session!.change((now) => begin({ ...now, tagsRead: 'on' }));
  for (let i = 0; i < COUNT; i++) await WAYS[i % WAYS.length]!(i, mishaps[i]);

  const { weighed } = session!.shown.get();
  expect(weighed.map(({ tag, kg }) => `${tag} ${kg}`).reverse()).toEqual(
    Array.from({ length: COUNT }, (_, i) => `${tagOf(i)} ${kgOf(i)}`),
  );
  await session!.save();
  const events = await select(undefined, `SELECT animalId, details FROM events WHERE type = 'weight' ORDER BY rowid`);
  expect(events).toEqual(
    Array.from({ length: COUNT }, (_, i) => ({ animalId: `${i}`, details: `Weighed — ${kgOf(i)}kg` })),
  );
  stop();
  expect((await openSession()).weighed).toEqual([]);
});

test('a weight that this phone couldn’t keep is told of, until all are kept', async () => {
  const { change, shown } = runSession(await openSession());
  const weigh = (id: string) => change((now) => add(now, animal({ id }), 400));
  const isKept = () => shown.get().isKept;
  await withFault(1, async () => {
    weigh('a');
    await expect.poll(isKept).toBe(false);
  });
  weigh('b');
  await expect.poll(isKept).toBe(true);
  expect((await keptWeights())?.weighed).toHaveLength(2);
});

test('a tag that the reader repeats all the time counts from the start', async () => {
  await keepAnimals({ tag: tagOf(1) });
  const { change, shown, run } = runSession(await openSession());
  stop = run();
  const read = () => feedBytes('wifi', 'tcp:1', [...Buffer.from(`${tagOf(1)}\r`)]);
  read();
  expect(shown.get().animal).toBeNull();
  change(begin);
  read();
  expect(shown.get().animal?.tag).toBe(tagOf(1));
});

test('where tags are read is remembered, from the moment that it is said', async () => {
  const { change, save } = runSession(await openSession());
  change((now) => ({ ...now, tagsRead: 'before' }));
  await expect.poll(async () => (await openSession()).tagsRead).toBe('before');
  await save();
  expect(await openSession()).toMatchObject({ started: false, tagsRead: 'before' });
});

test('weights that are being saved aren’t kept again, whatever is said meanwhile', async () => {
  await keepAnimals({ id: 'a' });
  const { change, save } = runSession(await openSession());
  change((now) => add(now, animal({ id: 'a' }), 400));
  const saving = save();
  change((now) => ({ ...now, tagsRead: 'before' }));
  await saving;
  expect(await openSession()).toMatchObject({ weighed: [] });
});

test('a session that an older version kept goes on, and its farmer is still to be asked', async () => {
  const weighed = [{ animalId: '0', tag: tagOf(0), kg: 400 }];
  const scales = { who: { id: '0', tag: tagOf(0) }, settled: true, most: 400, missed: null, heardAt: 1, name: 'Head' };
  await setMeta('weighing', { day: todayHere(), weighed, scales });
  expect(await openSession()).toMatchObject({ started: true, weighed, tagsRead: null, scales: { who: null } });
});
