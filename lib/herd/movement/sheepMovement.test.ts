import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { herdCounts, recordMovement } from '@/lib/store/herd/animals';
import { recentEvents } from '@/lib/store/herd/events';
import { listFlock, setFlockGroup } from '@/lib/store/herd/flock';
import { fileSaved, movementQuestions, newMovement, saveMovement, type MovementAnswers } from './movement';
import { asksForTags, onOffer, sheepHere, shortWarning } from './sheepMovement';

freshFarm();

/** Keeps so many breeding ewes by head, and so many with tags, of which every other one is in no group. */
async function keepEwes(counted: number, withTags: number) {
  const ewe = (_: unknown, i: number) =>
    ({ species: 'sheep', groupName: i % 2 ? null : 'Breeding ewes', tag: `UK0${i}` }) as const;
  await setFlockGroup('breeding ewes', counted);
  await keepAnimals(...Array.from({ length: withTags }, ewe));
}

const selling = async (heads: number, picked = 0): Promise<MovementAnswers> => ({
  ...{ ...newMovement('2026-10-05'), species: 'sheep', group: 'Breeding ewes', place: 'Hawes', heads: `${heads}` },
  tagged: (await sheepHere()).tagged.slice(0, picked),
});

test.each<[heads: number, picked: number, left: number, asked: boolean, warned: string, told: string]>([
  [90, 0, 30, false, '', '90 breeding ewes moved off to Hawes.'],
  [110, 10, 10, true, '', '110 breeding ewes moved off to Hawes.'],
  [110, 12, 10, true, '', '110 breeding ewes moved off to Hawes.'],
  [110, 4, 16, true, 'Only 104 of these 110', 'Movement recorded. 104 breeding ewes came off your register.'],
  [110, 0, 20, true, 'Only 100 of these 110', 'Movement recorded. 100 breeding ewes came off your register.'],
  [20, 20, 100, true, '', '20 breeding ewes moved off to Hawes.'],
])(
  '100 ewes are counted and 20 have tags; %i go, %i picked by tag',
  async (heads, picked, left, asked, warned, told) => {
    await keepEwes(100, 20);
    const answers = await selling(heads, picked);
    const here = await sheepHere();
    expect(asksForTags(answers, here)).toBe(asked);
    expect(movementQuestions(answers, false, here).some(({ key }) => key === 'tagged')).toBe(asked);
    expect(shortWarning(answers, here)?.[0].replace(/ come off.*/, '') ?? '').toBe(warned);
    const moved = await wholeOrNot(() => saveMovement(answers));
    const filing = picked ? ` ${picked} sheep with tags: Add your CPH number (Farm settings) before filing.` : '';
    expect(await fileSaved(answers, moved)).toEqual(['Saved', told + filing]);
    expect((await herdCounts()).sheep).toBe(left);
  },
);

test('sheep with tags that another phone sold meanwhile are taken off once', async () => {
  await keepEwes(105, 20);
  const answers = await selling(110, 10);
  await recordMovement({ animalId: answers.tagged[0]!.id, direction: 'off', place: 'Kendal', date: '2026-10-05' });
  expect(shortWarning(answers, await sheepHere())?.[1]).toContain('and you picked 9 by tag');
  expect((await saveMovement(answers)).sheep).toBe(109);
  expect((await listFlock())[0]?.headCount).toBe(5);
  expect((await recentEvents(100)).filter(({ details }) => details.includes('Hawes'))).toHaveLength(10);
});

test('those of the group are offered first; a group that was never counted is missing none', async () => {
  await keepEwes(0, 3);
  const answers = await selling(40);
  expect(onOffer(answers, await sheepHere()).map(({ tag }) => tag)).toEqual(['UK00', 'UK02', 'UK01']);
  expect(shortWarning(answers, { tagged: [], flock: await listFlock() })).toBeNull();
});
