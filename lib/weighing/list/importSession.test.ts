import { afterEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { todayHere } from '@/lib/base/days';
import { recordWeights } from '@/lib/store/herd/events';
import { setMeta } from '@/lib/store/meta';
import { readSession, sessionWords } from './importSession';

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

const DAY = '2026-03-05';
const tagOf = (i: number) => `UK34921710000${i}`;
/** Five steers, of which the first four were weighed live, to half a kilo. */
async function weighedLive(day = DAY) {
  await keepAnimals(...[0, 1, 2, 3, 4].map((i) => ({ id: String(i), tag: tagOf(i) })));
  await recordWeights([400.5, 412.5, 423, 452].map((kg, i) => ({ animalId: String(i), date: day, kg })));
}
const file = (head: string, ...lines: [animal: number, kg: number, day?: string][]) =>
  readSession([head, ...lines.map(([i, kg, day]) => [tagOf(i), kg, day].join())].join('\n'));
const added = async (session: ReturnType<typeof file>) =>
  (await session)!.weights.map(({ animalId, date, kg }) => `${animalId} ${date} ${kg}`);
const WHOLE: [number, number][] = [
  [0, 400.35],
  [1, 412.65],
  [2, 423.9],
  [3, 452.1],
  [4, 431.85],
];

test('the file of a session that was weighed live adds only the animals that it missed', async () => {
  await weighedLive();
  const read = () => file('Tag,Weight,Date', ...WHOLE.map(([i, kg]) => [i, kg, DAY] as [number, number, string]));
  expect(await added(read())).toEqual([`4 ${DAY} 431.85`]);
  await recordWeights((await read())!.weights);
  expect(await added(read())).toEqual([]);
});

test('so does one without a day, also weeks later, and twice', async () => {
  await weighedLive();
  const session = await file('Tag,Weight', ...WHOLE);
  expect(session!.weights).toEqual([{ animalId: '4', date: DAY, kg: 431.85 }]);
  expect(sessionWords(session!).message).toContain('5 lines without a usable day — put down as 5 Mar 2026.');
  await recordWeights(session!.weights);
  expect(await added(file('Tag,Weight', ...WHOLE))).toEqual([]);
  const grown = WHOLE.map(([i, kg]): [number, number] => [i, kg + 20]);
  expect(await added(file('Tag,Weight', ...grown))).toEqual(grown.map(([i, kg]) => `${i} ${todayHere()} ${kg}`));
});

test('a session that went on past midnight was weighed on the day on which it began', async () => {
  await weighedLive();
  const next = '2026-03-06';
  const lines: [number, number, string][] = [
    [0, 400.35, DAY],
    [1, 412.65, next],
    [3, 470, next],
    [4, 431.85, next],
  ];
  expect(await added(file('Tag,Weight,Date', ...lines))).toEqual([`3 ${next} 470`, `4 ${next} 431.85`]);
  // On its own it may be the second of two weighings, a day apart.
  expect(await added(file('Tag,Weight,Date', [1, 412.65, next]))).toEqual([`1 ${next} 412.65`]);
});

test('who weighs something else on record is told, and an animal that was weighed twice keeps both', async () => {
  await weighedLive();
  const session = await file('Tag,Weight,Date', [3, 210, DAY], [3, 452.1, DAY], [4, 210, DAY], [4, 431.85, DAY]);
  expect(session!.weights.map(({ kg }) => kg)).toEqual([210, 431.85]);
  expect(sessionWords(session!).message.split('\n')).toEqual([
    '4 match animals on your farm.',
    '1 is on record already — left out.',
    `1 has another weight on record for that day (${tagOf(3)}) — left out.`,
  ]);
});

test('a day that can’t be right, or may be read two ways, is told', async () => {
  await keepAnimals({ id: '0', tag: tagOf(0), dob: '2025-03-01' }, { id: '1', tag: tagOf(1) });
  const session = await file('Tag,Weight,Date', [0, 400, '01/01/2000'], [1, 410, '04/03/2026 10:15']);
  expect(session!.weights.map(({ date }) => date)).toEqual([todayHere(), '2026-03-04']);
  expect(sessionWords(session!).message.split('\n').slice(1)).toEqual([
    '1 line without a usable day — put down as today.',
    '04/03/2026 is read as 4 Mar 2026.',
  ]);
});

test('on 10 April 04/05/2026 is 5 April, and nothing that is asked contradicts it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-04-10T12:00Z') });
  await keepAnimals({ id: '0', tag: tagOf(0) });
  const session = await file('Tag,Weight,Date', [0, 400, '04/05/2026']);
  expect(session!.weights).toEqual([{ animalId: '0', date: '2026-04-05', kg: 400 }]);
  expect(sessionWords(session!).message).toBe('1 match animals on your farm.');
});

test('weights that aren’t saved yet come first', async () => {
  await keepAnimals({ id: '0', tag: tagOf(0) });
  await setMeta('weighing', { day: DAY, weighed: [{ animalId: '0', tag: tagOf(0), kg: 400 }] });
  await expect(file('Tag,Weight', [0, 400])).rejects.toThrow('save it or press Stop');
});
