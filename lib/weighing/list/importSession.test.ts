import { afterEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { readSession } from './importSession';

process.env.TZ = 'Europe/London';

freshFarm();
afterEach(() => void vi.useRealTimers());

test('a session keeps its day, also just after midnight in summer, but none that is still to come', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-07-09T23:30Z') });
  await keepAnimals({ id: 'a', tag: 'UK349217100001' });
  const dayOf = async (day: string) =>
    (await readSession(`Tag,Weight,Date\nUK349217100001,400,${day}`))?.weights.map(({ date }) => date);
  expect(await Promise.all(['2026-07-09', '2026-07-10', '2026-07-11'].map(dayOf))).toEqual([
    ['2026-07-09'],
    ['2026-07-10'],
    ['2026-07-10'],
  ]);
});
