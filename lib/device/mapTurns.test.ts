import { expect, test } from 'vitest';
import { keepInTurns, type PackStatus } from './mapTurns';

const SIZE = 100;
const status = (come: number, needed: number): PackStatus => ({
  percentage: (100 * come) / needed,
  completedResourceCount: come,
  requiredResourceCount: needed,
  completedResourceSize: SIZE * come,
});

/** A phone with the maps that it keeps; a new one goes through `steps`, a step each time it is asked after. */
function phone(kept: Record<string, PackStatus>, steps: (PackStatus | string)[]) {
  const maps = new Map(Object.entries(kept));
  let fail: (why: string) => void = () => {};
  let coming = '';
  const seen: string[] = []; // what is there at each step
  return {
    maps,
    seen,
    status: async (name: string) => {
      if (name === coming) {
        const step = steps.length > 1 ? steps.shift()! : steps[0]!;
        if (typeof step === 'string') fail(step);
        else maps.set(name, step);
        seen.push([...maps.keys()].sort().join());
      }
      return maps.get(name) ?? null;
    },
    begin: async (name: string, _: unknown, onFailure: typeof fail) => {
      if (maps.has(name)) throw new Error('That name is taken');
      [coming, fail] = [name, onFailure];
    },
    remove: async (name: string) => void maps.delete(name),
  };
}

const STEPS = [status(0, 0), status(2, 2), status(2, 8), status(8, 8)];

test('the old map stays until the new one is whole, however often a new one is saved', async () => {
  const { maps, seen, ...packs } = phone({ farm: status(5, 5), 'farm-2': status(1, 9) }, STEPS);
  const percents: number[] = [];
  expect(await keepInTurns(packs, (percent) => percents.push(percent), 1)).toBe(8 * SIZE);
  expect(percents).toEqual([100, 25, 100]);
  expect(new Set(seen)).toEqual(new Set(['farm,farm-2']));
  expect([...maps.keys()]).toEqual(['farm-2']);
  const next = phone(Object.fromEntries(maps), [status(3, 3)]);
  await keepInTurns(next, () => {}, 1);
  expect([...next.maps.keys()]).toEqual(['farm']);
});

test('where the new one fails the old one is still there, and nothing of the new one', async () => {
  const packs = phone({ 'farm-2': status(5, 5) }, [status(2, 8), 'offline']);
  await expect(keepInTurns(packs, () => {}, 1)).rejects.toThrow('offline');
  expect([...packs.maps.keys()]).toEqual(['farm-2']);
});
