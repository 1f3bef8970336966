import { expect, test, vi } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { animalLabel, getAnimal, setAnimalGroup, setFemaleType, type AnimalRecord } from './animals';
import { animalEvents } from './events';

freshFarm();

const notes = async (animal: AnimalRecord) =>
  (await animalEvents(animal.id)).filter(({ type }) => type === 'note').map(({ details }) => details);

test('a calf brings its event, and makes its dam a cow of the breeding herd', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const cases = [
    { tag: 'UK111', type: 'heifer', group: 'Store cattle', note: ['UK111 calved — now a cow, moved into Breeding'] },
    { tag: 'UK222', type: 'heifer', group: 'Breeding', note: ['UK222 calved — now a cow'] },
    { tag: 'UK333', type: 'cow', group: null, note: ['UK333 calved, moved into Breeding'] },
    { tag: 'UK444', type: 'cow', group: 'Breeding', note: [] },
  ] as const;
  for (const { tag, type, group, note } of cases) {
    const dam = await born(tag);
    await setFemaleType(dam.id, type);
    await setAnimalGroup(dam.id, group);
    notice.mockClear();
    const calf = await born('', { damTag: ` ${tag.toLowerCase().replace('k', 'k ')}`, sex: 'male' });
    expect(notice).toHaveBeenCalledTimes(1);
    expect(await getAnimal(calf.id)).toEqual(calf);
    expect(calf).toMatchObject({ status: 'on_farm', femaleType: null });
    expect(animalLabel(calf)).toMatch(/^Untagged calf — dam /);
    expect(await notes(dam)).toEqual(note);
    expect(await getAnimal(dam.id)).toMatchObject({ femaleType: 'cow', groupName: 'Breeding' });
  }
});

test('a blank dam tag finds no untagged calf, a lamb no cow, and no steer becomes one', async () => {
  const untagged = await born('');
  await born('UK1', { damTag: ' ' });
  const cow = await born('UK2');
  await born('UK03', { damTag: 'UK2', species: 'sheep' });
  const steer = await born('UK4', { sex: 'male' });
  await born('UK5', { damTag: 'UK4' });
  expect(await getAnimal(steer.id)).toEqual(steer);
  expect(await getAnimal(untagged.id)).toEqual(untagged);
  expect(await getAnimal(cow.id)).toEqual(cow);
});
