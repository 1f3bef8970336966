import { afterEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { chanceFrom } from '@/dev/chance';
import { freshFarm } from '@/dev/freshFarm';
import { tagBox } from '@/lib/herd/tags/tagBox';
import { feedBytes, setState } from '@/lib/weighing/scales/scaleNews';
import { openSession, runSession } from './runSession';
import { begin, endSession, find } from './session';
import { addTyped } from './typing';

freshFarm();
afterEach(() => void vi.useRealTimers());

/** What a head sends: its weight all the time, also with a record of each animal; only a weight that has changed; or none while it is empty, and none that moves. */
const HEADS = ['all', 'records', 'changes', 'loaded', 'settled'] as const;
/** How an animal is known: by its tag, read or typed; or not at all, as its tag is lost or isn't on the farm. */
const TAGS = ['read', 'read', 'read', 'read', 'typed', 'lost', 'foreign'] as const;

const COUNT = 8;
const tagOf = (i: number) => `UK34921710000${i}`;
const TICK = 250;

/** Plays a session that the seed makes up, and gives what went wrong in it. */
async function play(seed: number) {
  const chance = chanceFrom(seed);
  const oneIn = (n: number) => chance() * n < 1;
  const between = (from: number, to: number) => from + chance() * (to - from);
  const oneOf = <T>(all: readonly T[]) => all[Math.floor(chance() * all.length)]!;
  const head = oneOf(HEADS);
  const saysEmpty = head !== 'loaded' && head !== 'settled';
  const animals = Array.from({ length: COUNT }, (_, i) => ({
    ...{ id: `${i}`, tag: tagOf(i), how: oneOf(TAGS) },
    kg: Math.round(between(60, 900)),
  }));
  type Animal = (typeof animals)[number];

  const name = `Head ${seed}`;
  const open = async () => {
    const running = runSession(await openSession());
    const stop = running.run();
    setState({ status: 'connected', name });
    if (!running.shown.get().started) running.change(begin);
    return { ...running, stop };
  };
  let session = await open();
  const isWeighed = ({ id }: Animal) => session.shown.get().weighed.some(({ animalId }) => animalId === id);

  const send = (text: string) => feedBytes('wifi', 'tcp:1', [...Buffer.from(`${text}\r`)]);
  const sentTag = ({ tag, how }: Animal) => (how === 'foreign' ? '826 999' : '826 349') + tag.slice(5);
  const identify = (animal: Animal) => {
    if (animal.how === 'typed') session.change((now) => find(now, animal.tag.slice(-7)));
    else if (animal.how !== 'lost') send(sentTag(animal));
  };
  let lastSent = 0;
  const show = (kg: number, isStill: boolean) => {
    if ((!saysEmpty && kg < 5) || (head === 'settled' && !isStill) || (head === 'changes' && kg === lastSent)) return;
    lastSent = kg;
    send(`${kg.toFixed(1)}kg`);
  };
  /** Time goes by with an animal on the scales, or none. It steps on or moves about for a while, and shifts its feet later. */
  const pass = (ms: number, on?: Animal, { moves = false, until = (): boolean => false } = {}) => {
    let shifts = 0;
    for (let t = 0; t < ms && !until(); t += TICK) {
      vi.advanceTimersByTime(TICK);
      if (oneIn(60)) shifts = 6;
      const isStill = !moves && shifts-- <= 0;
      const share = isStill ? 1 : moves && t < 750 ? t / 750 : between(0.9, 1.1);
      const flicker = head === 'changes' && isStill && oneIn(3) ? 0.5 : 0;
      show(on ? on.kg * share + flicker : 0, isStill);
    }
  };

  const MISHAPS = {
    'out of reach': () => saysEmpty && vi.advanceTimersByTime(between(1000, 20_000)),
    'phone locked': () => vi.setSystemTime(Date.now() + between(1000, 60_000)),
    'link lost': () => {
      setState({ status: 'idle', name });
      vi.advanceTimersByTime(between(1000, 30_000));
      setState({ status: 'connected', name });
    },
    'app ended': async () => {
      session.stop();
      vi.advanceTimersByTime(between(5000, 60_000));
      session = await open();
    },
  };

  const log = [`seed ${seed}, ${head}`];
  for (const [i, animal] of animals.entries()) {
    log.push(`${animal.id} ${animal.how} ${animal.kg} kg`);
    pass(between(0, 4000), animal, { moves: true });
    identify(animal);
    pass(between(500, 2000), animal, { moves: true });
    if (head === 'records' && animal.how !== 'lost') send(`${sentTag(animal)},${animal.kg}.0kg`);
    pass(8000, animal, { until: () => isWeighed(animal) });
    const isKnown = animal.how === 'read' || animal.how === 'typed';
    if (isKnown && !isWeighed(animal)) {
      log.push(`typed in: ${session.shown.get().notice}`);
      session.change((now) => addTyped({ ...find(now, animal.tag), kilos: tagBox(`${animal.kg}`) }, Date.now()));
    }
    // It stands there a while and is read again, and so is the next one behind the gate.
    for (let n = Math.floor(between(0, 4)); n > 0; n--) {
      pass(between(250, 6000), animal);
      if (oneIn(2)) identify(animal);
      if (isKnown && animals[i + 1] && oneIn(3)) identify(animals[i + 1]!);
      if (!oneIn(8)) continue;
      const mishap = oneOf(Object.keys(MISHAPS) as (keyof typeof MISHAPS)[]);
      log.push(mishap);
      await MISHAPS[mishap]();
    }
    if (!saysEmpty) pass(between(6000, 12_000));
    else if (!oneIn(4)) pass(between(500, 12_000));
  }

  const expected = animals.filter(({ how }) => how === 'read' || how === 'typed').map(({ id, kg }) => `${id} ${kg}`);
  const weighed = session.shown.get().weighed.map(({ animalId, kg }) => {
    const own = animals[Number(animalId)]!.kg;
    return `${animalId} ${Math.abs(kg - own) <= 1 ? own : kg}`; // it settles within half a kilo, and may waver by another
  });
  session.change(endSession);
  session.stop();
  vi.advanceTimersByTime(60 * 60_000);
  return { log, expected, weighed: weighed.sort() };
}

test('whatever happens in a hundred sessions, no weight is another animal’s', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  await keepAnimals(...Array.from({ length: COUNT }, (_, i) => ({ tag: tagOf(i) })));
  let typed = 0;
  for (let seed = 1; seed <= 100; seed++) {
    const { log, expected, weighed } = await play(seed);
    expect(weighed, log.join('\n')).toEqual(expected);
    typed += log.filter((line) => line.startsWith('typed in')).length;
  }
  expect(typed).toBeLessThan(8); // of 500 weights the scales give nearly all
});
