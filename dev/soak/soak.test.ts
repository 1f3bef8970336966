import { expect, test } from 'vitest';
import { soak } from './soak';

test('phones and service host end with the same records, whatever befalls them', async () => {
  const games = Array.from({ length: 300 }, (_, i) => ({ seed: i + 1, edits: 30, http: i % 100 === 99 }));
  expect(Object.fromEntries(await soak(games))).toEqual({}); // npm run soak -- --edits 30 --seed 1
});
