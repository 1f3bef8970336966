import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { getAnimal, recordMovement } from '@/lib/store/herd/animals';
import { isDayToLeave } from './rightDay';

freshFarm();

test.each([
  ['2026-06-04', 'on_farm', ['UK1 came after that, on 5 Jun 2026, so it stays on your farm.']],
  ['2026-06-05', 'moved_off', []],
])(
  'a cow home on 5 June, and put down as sold on %s, is %s; who is to stay is told of first',
  async (day, status, told) => {
    await keepAnimals({ id: 'cow', tag: 'UK1', arrivedOn: '2026-06-01' });
    const move = (direction: 'on' | 'off', date: string) =>
      recordMovement({ animalId: 'cow', direction, place: 'Hexham', date });
    await move('off', '2026-06-03');
    await move('on', '2026-06-05');
    answers.push(...told.map(() => 'The date is right'));
    expect(await isDayToLeave([(await getAnimal('cow'))!], day)).toBe(true);
    expect(asked.splice(0).map(({ message }) => message)).toEqual(told);
    await move('off', day);
    expect(await getAnimal('cow')).toMatchObject({ status, arrivedOn: '2026-06-01' });
  },
);
