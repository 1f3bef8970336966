import { afterEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { chanceFrom } from '@/dev/chance';
import { freshFarm } from '@/dev/freshFarm';
import { tagBox } from '@/lib/herd/tags/tagBox';
import { feedBytes, setState } from '@/lib/weighing/scales/scaleNews';
import { openSession, runSession } from './runSession';
import { begin, endSession, select } from './session';
import { addTyped, returnInTag, typeTag } from './typing';

freshFarm();
afterEach(() => void vi.useRealTimers());

/** What a head sends: its weight all the time, also with a record of each animal; only a weight that has changed; or none while it is empty, and none that moves. */
const HEADS = ['all', 'records', 'changes', 'loaded', 'settled'] as const;
/** How an animal is known: by its tag, read or typed; or not at all, as its tag is lost or isn't on the farm. */
const TAGS = ['read', 'read', 'read', 'read', 'typed', 'lost', 'foreign'] as const;
/** When its tag is read: behind the last one, before or after that was weighed; then as nobody, or it, is on the scales. */
const READS = ['behind the last', 'behind the weighed', 'before', 'moving', 'standing'] as const;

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
  const size = between(80, 700); // they are much alike
  const animals = Array.from({ length: COUNT }, (_, i) => ({
    ...{ id: `${i}`, tag: tagOf(i), how: oneOf(TAGS), isRead: oneOf(READS) },
    /** Some go before they were weighed: at a run, of which such a head says nothing, or with their tag read only then. */
    leaves: i % 2 || !oneIn(5) ? '' : head === 'settled' || oneIn(2) ? 'unread' : 'at a run',
    kg: Math.round(size * between(0.8, 1.2)),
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
  const seen = new Set<Animal>();
  const identify = (animal: Animal) => {
    seen.add(animal);
    if (animal.how === 'typed') session.change((now) => returnInTag(typeTag(now, animal.tag.slice(-7), Date.now())));
    else if (animal.how !== 'lost') send(sentTag(animal));
  };
  let lastSent = NaN;
  const show = (kg: number, isStill: boolean) => {
    if ((!saysEmpty && kg < 5) || (head === 'settled' && !isStill) || (head === 'changes' && kg === lastSent)) return;
    lastSent = kg;
    send(`${kg.toFixed(1)}kg`);
  };
  /** Time goes by with an animal on the scales, or none. It steps on or moves about for a while, and shifts its feet later. */
  const pass = (ms: number, on?: Animal, { moves = false, part = 1, until = (): boolean => false } = {}) => {
    let shifts = 0;
    for (let t = 0; t < ms && !until(); t += TICK) {
      vi.advanceTimersByTime(TICK);
      if (oneIn(60)) shifts = 6;
      const isStill = !moves && shifts-- <= 0;
      const share = isStill ? 1 : part * between(0.9, 1.1);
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
      seen.clear();
    },
  };

  /** The farmer answers when he is asked. */
  const answer = (animal: Animal) => {
    const { asked, choices } = session.shown.get();
    const choice = asked && choices.find(({ id }) => id === animal.id);
    if (!choice) return;
    log.push('asked');
    session.change((now) => select(now, choice));
  };

  const log = [`seed ${seed}, ${head}`];
  pass(1000);
  for (const [i, animal] of animals.entries()) {
    const { id, how, isRead, leaves, kg } = animal;
    const next = animals[i + 1];
    log.push(`${id} ${how} ${isRead} ${kg} kg ${leaves}`);
    const isKnown = how === 'read' || how === 'typed';
    if (isRead === 'before' && !leaves) identify(animal);
    if (oneIn(10) && how !== 'foreign') {
      log.push('steps back');
      pass(between(500, 3000), animal, { moves: true, part: 0.55 });
      pass(between(500, 3000));
    }
    for (const part of [0.2, 0.5, 0.8]) pass(TICK, animal, { moves: true, part });
    if (leaves !== 'unread' && (isRead === 'moving' || (isRead !== 'standing' && !seen.has(animal)))) identify(animal);
    pass(between(500, 4000), animal, { moves: true });
    // Of one whose own tag was never read, nobody could tell it.
    if (next?.isRead === 'behind the last' && !next.leaves && how !== 'lost' && isRead !== 'standing' && !leaves)
      identify(next);
    pass(between(500, 2000), animal, { moves: true });
    if (leaves !== 'at a run') {
      if (isRead === 'standing' && !leaves) {
        pass(between(0, 3000), animal);
        identify(animal);
      }
      if (head === 'records' && how !== 'lost' && !leaves) send(`${sentTag(animal)},${kg}.0kg`);
      pass(8000, animal, { until: () => (answer(animal), isWeighed(animal)) });
    }
    if (isKnown && !leaves && !isWeighed(animal)) {
      log.push(`typed in: ${session.shown.get().notice}`);
      session.change((now) =>
        addTyped({ ...returnInTag(typeTag(now, animal.tag, Date.now())), kilos: tagBox(`${kg}`) }, Date.now()),
      );
    }
    // It stands there a while and is read again, and so is the next one behind the gate.
    for (let n = leaves ? 0 : Math.floor(between(0, 4)); n > 0; n--) {
      pass(between(250, 6000), animal);
      if (oneIn(2)) identify(animal);
      if (isKnown && next && !next.leaves && (next.isRead === 'behind the weighed' || oneIn(3))) identify(next);
      if (!oneIn(8)) continue;
      const mishap = oneOf(Object.keys(MISHAPS) as (keyof typeof MISHAPS)[]);
      log.push(mishap);
      await MISHAPS[mishap]();
    }
    if (!saysEmpty) pass(between(6000, 12_000));
    else if (!oneIn(4)) pass(between(500, 12_000));
    if (leaves === 'unread' && isKnown) identify(animal);
  }

  const expected = animals
    .filter(({ how, leaves }) => (how === 'read' || how === 'typed') && !leaves)
    .map(({ id, kg }) => `${id} ${kg}`);
  const weighed = session.shown.get().weighed.map(({ animalId, kg }) => {
    const own = animals[Number(animalId)]!.kg;
    return `${animalId} ${Math.abs(kg - own) <= 1 ? own : kg}`; // it settles within half a kilo, and may waver by another
  });
  session.change(endSession);
  session.stop();
  vi.advanceTimersByTime(60 * 60_000);
  return { log, expected, weighed: weighed.sort() };
}

test('whatever happens in two hundred sessions, no weight is another animal’s', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  await keepAnimals(...Array.from({ length: COUNT }, (_, i) => ({ tag: tagOf(i) })));
  const all: string[] = [];
  for (let seed = 1; seed <= 200; seed++) {
    const { log, expected, weighed } = await play(seed);
    expect(weighed, log.join('\n')).toEqual(expected);
    all.push(...log);
  }
  // Of a thousand weights the scales give nearly all, though in each session something goes wrong.
  expect(all.filter((line) => line.startsWith('typed in')).length).toBeLessThan(40);
  expect(all.filter((line) => line === 'asked').length).toBeLessThan(200);
});
