import { beforeEach, expect, test } from 'vitest';
import { packs } from '@/lib/device/mapPack.node';
import type { FieldRecord } from '@/lib/store/land/fields';
import { polygonOf } from '@/lib/store/land/outlines';
import { keepForNoSignal, mapSaving } from './keepForNoSignal';

const fresh = { ...packs };
beforeEach(() => void Object.assign(packs, fresh, { asked: [] }));

const geometry = JSON.stringify(
  polygonOf([
    [-2.5, 52.1],
    [-2.4, 52.1],
    [-2.4, 52.2],
  ]),
);
const said = async (fields = [{ geometry } as FieldRecord]) => {
  const words: (string | null)[] = [];
  const stop = mapSaving.listen(() => words.push(mapSaving.get()));
  await keepForNoSignal(fields).catch((error) => words.push(error.message));
  stop();
  return words;
};

test('the map is kept with a margin round the fields, and the farmer told how far it is', async () => {
  expect(await said()).toEqual([
    'Saving the map… 0%',
    'Saving the map… 42%',
    'Saving the map… 100%',
    'Saved for no signal (12 MB)',
    null,
  ]);
  expect(packs.asked[0]!.flat().map((degrees) => degrees.toFixed(3))).toEqual(['-2.512', '52.088', '-2.388', '52.212']);
});

test.each<[string, Partial<typeof packs>, RegExp]>([
  ['the signal goes', { comes: [10, new Error('offline')] }, /^Couldn’t save the map: Try again on Wi-Fi\.$/],
  ['a browser keeps none', { none: 'browser' }, /in the Tavrel app on your phone/],
  ['there is no map', { none: 'key' }, /no satellite map/],
])('what is said where %s', async (_, state, words) => {
  Object.assign(packs, state);
  expect((await said()).at(-1)).toMatch(words);
});

test('without an outline there is nothing to save round', async () => {
  expect(await said([{ geometry: null } as FieldRecord])).toEqual([
    'Add your fields first: The map saves round your fields.',
  ]);
});
