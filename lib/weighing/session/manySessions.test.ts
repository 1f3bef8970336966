import { afterEach, expect, test, vi } from 'vitest';
import { animal } from '@/dev/animals';
import { chanceFrom } from '@/dev/chance';
import { feedBytes, forgetReading, forgetTag, listen } from '@/lib/weighing/scales/scaleNews';
import { takeReading, takeTag } from './fromScales';
import { begin, newSession, type TagsRead } from './session';
import { returnInTag, typeTag } from './typing';

afterEach(() => void vi.useRealTimers());

const SESSIONS = 100;
const COUNT = 50;
const HERD = Array.from({ length: COUNT }, (_, i) => animal({ id: `${i}`, tag: `UK3492171000${10 + i}` }));
const kgOf = (i: number) => 300 + 4 * ((i * 37) % COUNT);

/** Where tags are read, and whether by the farmer with a wand. */
type Place = { tagsRead: TagsRead; wand: boolean };

/** A session as the seed makes it up: what the head shows, four times a second, and whose tags are read at that moment. */
function makeSession(seed: number, { tagsRead, wand }: Place) {
  const chance = chanceFrom(seed);
  const oneIn = (n: number) => chance() * n < 1;
  const between = (from: number, to: number) => Math.floor(from + chance() * (to - from));
  const shown: { kg: number; reads: number[]; settled?: boolean }[] = [];
  const show = (count: number, kg: () => number) => {
    for (let n = count; n > 0; n--) shown.push({ kg: kg(), reads: [] });
  };

  const cattle = HERD.map((_, i) => {
    const kg = kgOf(i);
    show(between(2, 20), () => 0);
    const came = shown.length;
    if (oneIn(30)) {
      show(between(2, 8), () => kg * (0.5 + 0.1 * chance())); // its front feet, and back out
      show(between(4, 12), () => 0);
    }
    for (const part of [0.05, 0.4, 0.7]) show(1, () => kg * (part + 0.1 * chance()));
    show(between(2, 14), () => kg * (0.92 + 0.16 * chance()));
    const stands = shown.length;
    if (!oneIn(50)) {
      show(between(12, 30), () => kg);
      shown.at(-1)!.settled = true;
    } // else it runs through
    const leaves = shown.length;
    for (const part of [0.6, 0.25]) show(1, () => kg * (part + 0.1 * chance()));
    return { came, stands, leaves, gone: shown.length };
  });

  for (const [i, { came, stands, leaves, gone }] of cattle.entries()) {
    const last = cattle[i - 1] ?? { came: 0, stands: 0 };
    const read = (from: number, to: number) => {
      const at = between(from, to);
      shown[at]?.reads.push(i);
      if (oneIn(7)) shown[wand ? at + between(1, 8) : between(leaves - 6, gone + 6)]?.reads.push(i); // twice
    };
    const how = between(0, 50);
    if (how === 0) continue; // missed
    if (tagsRead === 'on') {
      if (how === 1) read(leaves, gone + 4);
      else if (how < 6) read(last.stands, came);
      else read(came + 1, Math.min(leaves, stands + 10));
    } else {
      if (how === 1) read(came + 1, leaves);
      else if (how === 2) read(last.came - 4, last.came);
      else read(last.came + 1, came);
    }
  }
  return shown;
}

/**
 * Plays it, and counts the weights on the list, those that are another animal's, and those that are missing without a word;
 * and how many would be another's if each simply went to the tag that was read last.
 */
function play(seed: number, place: Place) {
  let session = begin({
    ...newSession('2026-06-01', { animals: HERD, whole: true }),
    tagsRead: place.tagsRead,
  });
  const plain = new Map<string, number>();
  let last = '';
  const stop = listen({
    onTag(tag) {
      last = tag;
      session = takeTag(session, tag, Date.now());
    },
    onReading(reading) {
      if (reading.steady && last) plain.set(last, reading.kg);
      if (reading.steady) last = '';
      session = takeReading(session, reading, Date.now());
    },
  });
  forgetTag();
  forgetReading();
  const send = (text: string) => feedBytes('wifi', 'tcp:1', [...Buffer.from(`${text}\r`)]);

  let silent = 0;
  for (const { kg, reads, settled } of makeSession(seed, place)) {
    vi.setSystemTime(Date.now() + 250);
    for (const i of reads) {
      const { tag } = HERD[i]!;
      if (!place.wand) send(tag);
      else session = returnInTag(typeTag(session, (last = tag), Date.now()));
    }
    if (kg || seed % 2) send(`${kg.toFixed(1)}kg`); // some heads are silent while they are empty
    const isSaid = session.weighed.some((entry) => entry.kg === kg) || session.unplaced === kg;
    if (settled && !isSaid) silent++;
  }
  stop();
  vi.setSystemTime(Date.now() + 60_000);
  const wrong = (weights: readonly (readonly [tag: string, kg: number])[]) =>
    weights.filter(([tag, kg]) => kg !== kgOf(HERD.findIndex((one) => one.tag === tag))).length;
  return {
    count: session.weighed.length,
    wrong: wrong(session.weighed.map(({ tag, kg }) => [tag, kg])),
    silent,
    plain: wrong([...plain]),
  };
}

test.each<[string, Place]>([
  ['a reader on the scales', { tagsRead: 'on', wand: false }],
  ['a reader before the scales', { tagsRead: 'before', wand: false }],
  ['a wand on the scales', { tagsRead: 'on', wand: true }],
  ['a wand before the scales', { tagsRead: 'before', wand: true }],
])('with %s nearly every animal gets its own weight, and none is lost without a word', (_, place) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const all = { count: 0, wrong: 0, silent: 0, plain: 0 };
  for (let seed = 1; seed <= SESSIONS; seed++) {
    const played = play(seed, place);
    for (const key of ['count', 'wrong', 'silent', 'plain'] as const) all[key] += played[key];
  }
  expect(all.silent).toBe(0);
  expect(all.count).toBeGreaterThan(0.9 * SESSIONS * COUNT);
  expect(all.wrong).toBeLessThan(all.plain);
});
