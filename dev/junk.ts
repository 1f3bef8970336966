import { chanceFrom } from './chance';

const VALUES = [
  ...[null, true, false, 0, -1, 1e300, 7.5, '', ' ', 'goal', 'fact', 'birth', 'invoice', 'constructor', '__proto__'],
  ...['\0', '\ud800', '2026-02-31', '7 days', 'moo '.repeat(2000)],
];
const NAMES = ['text', 'about', 'aboutName', 'animalTags', 'lines', 'qty', 'amount', 'unit', 'date', 'id', 'toString'];

/** What no service host should send: values of any type, depth and length, some by the names that are looked for. */
export function junkFrom(seed: number) {
  const chance = chanceFrom(seed);
  const one = <T>(choices: readonly T[]) => choices[Math.floor(chance() * choices.length)]!;
  const many = <T>(make: () => T) => Array.from({ length: one([0, 1, 3, 3, 60]) }, make);
  const junk = (depth = 0): unknown => {
    if (chance() < 0.2 + 0.2 * depth) return one(VALUES);
    if (chance() < 0.4) return many(() => junk(depth + 1));
    return { kind: one(VALUES), ...Object.fromEntries(many(() => [one(NAMES), junk(depth + 1)])) };
  };
  return () => junk();
}
