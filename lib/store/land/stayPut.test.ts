import { beforeEach, expect, test, vi } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { recordDeath, recordMovements, setAnimalGroup, setAnimalGroupMany } from '@/lib/store/herd/animals';
import { lambsBorn, listFlock, moveFlock } from '@/lib/store/herd/flock';
import { advanceGroups } from '@/lib/store/herd/groups';
import { takeBack } from '@/lib/store/herd/takeBack';
import { badgeContext, badgeFor } from './fieldBadges';
import { deleteField, getField, saveField } from './fields';
import { moveGroup } from './grazing';

freshFarm();
const itIs = (day: string) => vi.setSystemTime(`${day}T12:00:00Z`);
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  itIs('2027-03-20');
  for (const name of ['Top', 'Low']) await saveField({ id: name, name });
  return () => vi.useRealTimers();
});

const youngstock = (id: string, dob: string) => ({ id, dob, sex: 'female', groupName: 'Youngstock' }) as const;

/** Puts a group into a field, as the farmer does. */
async function putIn(key: string, toFieldId: string) {
  const group = (await badgeContext()).groups.find((one) => one.key === key)!;
  await moveGroup({ group, toFieldId });
}
const badges = async () => {
  const context = await badgeContext();
  const read = async (id: string) => badgeFor((await getField(id))!, context).text;
  return [await read('Top'), await read('Low')];
};

test('the group that the last of another grow up into takes over their field, with its day', async () => {
  await keepAnimals(youngstock('a', '2026-07-01'), youngstock('b', '2026-07-02'), { groupName: 'Breeding' });
  await putIn('cattle:Youngstock', 'Top');
  itIs('2027-07-01');
  await advanceGroups();
  expect(await badges()).toEqual(['Youngstock 1', '']);
  itIs('2027-07-02');
  await advanceGroups();
  expect(await badges()).toEqual(['Store cattle 2', '']);
  const line = badgeFor((await getField('Top'))!, await badgeContext()).line;
  expect(line).toBe('Store cattle 2 in since 20 Mar — day 105');
});

test('those who grow up into a group that stands in the same field are counted there, since the day of the first', async () => {
  await keepAnimals(youngstock('a', '2026-07-01'), youngstock('b', '2026-07-02'), {
    dob: '2026-01-01',
    sex: 'female',
    groupName: 'Store cattle',
  });
  await putIn('cattle:Youngstock', 'Top');
  itIs('2027-06-01');
  await putIn('cattle:Store cattle', 'Top');
  itIs('2027-07-01');
  await advanceGroups();
  expect(await badges()).toEqual(['Store cattle 2 · Youngstock 1', '']);
  itIs('2027-07-02');
  await advanceGroups();
  expect(await badges()).toEqual(['Store cattle 3', '']);
  const line = badgeFor((await getField('Top'))!, await badgeContext()).line;
  expect(line).toBe('Store cattle 3 in since 20 Mar — day 105');
});

test('of those who were turned out, only as many grow up as weren’t sold before', async () => {
  const youngsters = ['a', 'b', 'c'].map((id) => youngstock(id, '2026-07-01'));
  const housed = ['d', 'e'].map((id) => ({ id, dob: '2026-01-01', sex: 'female', groupName: 'Store cattle' }) as const);
  await keepAnimals(...youngsters, ...housed);
  await putIn('cattle:Youngstock', 'Top');
  itIs('2027-07-01');
  await recordMovements(['a', 'b'], { direction: 'off', place: 'Market', date: '2027-06-01' });
  await advanceGroups();
  expect(await badges()).toEqual(['Store cattle 1', '']);
});

test('groups that all grow up on one day each leave their field to the next', async () => {
  await keepAnimals(
    { id: 'steer', dob: '2026-01-01', sex: 'male', maleType: 'steer', groupName: 'Store cattle' },
    youngstock('heifer', '2026-07-01'),
  );
  await putIn('cattle:Store cattle', 'Top');
  await putIn('cattle:Youngstock', 'Low');
  itIs('2027-07-01');
  await advanceGroups();
  expect(await badges()).toEqual(['Finishers 1', 'Store cattle 1']);
});

test('where the next group stands elsewhere, the old name stays without a number until it is taken off', async () => {
  await keepAnimals(youngstock('a', '2026-07-01'), { dob: '2026-01-01', sex: 'female', groupName: 'Store cattle' });
  await putIn('cattle:Youngstock', 'Top');
  await putIn('cattle:Store cattle', 'Low');
  itIs('2027-07-01');
  await advanceGroups();
  expect(await badges()).toEqual(['Youngstock', 'Store cattle 1']);

  await keepAnimals({ ...youngstock('next', '2027-04-01'), groupName: 'Calf' }); // who never was in that field
  await advanceGroups();
  expect(await badges()).toEqual(['Youngstock', 'Store cattle 1']);
  const { groups } = await badgeContext();
  expect(groups.map(({ label, count }) => [label, count])).toEqual([
    ['Store cattle', 2],
    ['Youngstock', 1],
    ['Youngstock', 0],
  ]);
  await moveGroup({ group: groups[2]! });
  itIs('2027-07-02');
  expect(await badges()).toEqual(['Resting 1d', 'Store cattle 1']);
});

test('the sold keep their field until they are taken off, and are back in it once the sale is taken back', async () => {
  await keepAnimals({ id: 'f', groupName: 'Finishers' });
  await putIn('cattle:Finishers', 'Top');
  await recordDeath({ animalId: 'f', date: '2027-03-20' });
  expect(await badges()).toEqual(['Finishers', '']);
  await takeBack(animal({ id: 'f', status: 'dead' }));
  expect(await badges()).toEqual(['Finishers 1', '']);
  await recordDeath({ animalId: 'f', date: '2027-03-20' });
  await deleteField('Top');
  expect((await badgeContext()).groups).toEqual([]);
});

test('a group that the farmer gives to all of another takes over their field, too', async () => {
  await keepAnimals({ id: 'a', groupName: 'Calf' }, { id: 'b', groupName: 'Calf' });
  await putIn('cattle:Calf', 'Top');
  await setAnimalGroup('a', 'Breeding');
  expect(await badges()).toEqual(['Calf 1', '']);
  await setAnimalGroupMany(['a', 'b'], 'Youngstock');
  expect(await badges()).toEqual(['Youngstock 2', '']);
});

test('lambs that are born once the last year’s are gone were never in their field', async () => {
  await lambsBorn(30, '2027-03-20');
  const key = `flock:${(await listFlock())[0]!.id}`;
  await putIn(key, 'Top');
  const sale = { group: 'Lambs', direction: 'off', place: 'Market', date: '2027-03-20' } as const;
  await moveFlock({ ...sale, count: 10 });
  expect(await badges()).toEqual(['Lambs 20', '']);
  await moveFlock({ ...sale, count: 20 });
  expect(await badges()).toEqual(['Lambs', '']);
  await lambsBorn(2, '2027-03-20');
  expect(await badges()).toEqual(['Lambs', '']);
});
