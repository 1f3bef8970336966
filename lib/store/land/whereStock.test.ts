import { beforeEach, expect, test, vi } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { leaveDb, write } from '@/lib/store/db';
import { recordDeath, recordMovements, setAnimalGroupMany } from '@/lib/store/herd/animals';
import { lambsBorn, moveFlock } from '@/lib/store/herd/flock';
import { advanceGroups } from '@/lib/store/herd/groups';
import { markGone } from '@/lib/store/herd/herdImport';
import { takeBack } from '@/lib/store/herd/takeBack';
import { badgeContext, badgeFor } from './fieldBadges';
import { applyFieldTablesFromPull, listFieldEvents } from './fieldEvents';
import { getField, saveField } from './fields';
import { moveGroup, removeFieldEvent } from './grazing';
import { herdsOf, storedStays } from './whereStock';

freshFarm();
const itIs = (day: string) => vi.setSystemTime(`${day}T12:00:00Z`);
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  itIs('2027-03-20');
  for (const name of ['Top', 'Low']) await saveField({ id: name, name });
  return () => vi.useRealTimers();
});

const heifers = (groupName: string, dob: string, ...ids: string[]) =>
  keepAnimals(...ids.map((id) => ({ id, dob, sex: 'female', groupName }) as const));

/** Moves those of a group who stand in one place, as a tap on them does. */
async function move(label: string, toFieldId: string | null, from?: string | null) {
  const group = (await badgeContext()).groups.find((one) => one.label === label)!;
  await moveGroup({ group, from, toFieldId });
  vi.setSystemTime(Date.now() + 60_000);
}
const badges = async () => {
  const context = await badgeContext();
  const read = async (id: string) => badgeFor((await getField(id))!, context).text;
  return [await read('Top'), await read('Low')];
};
const lineOf = async (id: string) => badgeFor((await getField(id))!, await badgeContext()).line;
const off = (date: string, ...ids: string[]) => recordMovements(ids, { direction: 'off', place: 'Mart', date });

test('those who went in together go on together while one after the other grows up', async () => {
  await heifers('Youngstock', '2026-07-01', 'a');
  await heifers('Youngstock', '2026-07-03', 'b', 'c');
  await move('Youngstock', 'Top');
  itIs('2027-07-01');
  await advanceGroups();
  expect(await badges()).toEqual(['Store cattle 1 · Youngstock 2', '']);
  await move('Youngstock', 'Low');
  expect(await badges()).toEqual(['Resting 0d', 'Store cattle 1 · Youngstock 2']);
  itIs('2027-07-03');
  await advanceGroups();
  expect(await lineOf('Low')).toBe('Store cattle 3 in since 1 Jul — day 3');
  expect((await listFieldEvents('Top')).map(({ note, amount }) => [note, amount])).toEqual([
    ['Youngstock came out after 103 days', 3],
    ['3 Youngstock went in', 3],
  ]);
});

test('a group that stands in two fields, and nowhere, is moved out of the one that is meant', async () => {
  await heifers('Youngstock', '2026-07-01', 'a', 'b');
  await heifers('Store cattle', '2026-01-01', 'c');
  await move('Youngstock', 'Top');
  await move('Store cattle', 'Low');
  await setAnimalGroupMany(['a', 'b'], 'Store cattle');
  expect(await badges()).toEqual(['Store cattle 2', 'Store cattle 1']);
  await setAnimalGroupMany(['a', 'b'], 'Youngstock'); // a wrong tap
  expect(await badges()).toEqual(['Youngstock 2', 'Store cattle 1']);

  itIs('2027-07-01');
  await advanceGroups();
  await heifers('Store cattle', '2026-01-01', 'bought');
  const { groups, stays } = await badgeContext();
  expect(herdsOf(groups[0]!, stays).map(({ stay, head }) => [stay?.fieldId, head])).toEqual([
    ['Low', 1],
    ['Top', 2],
    [undefined, 1],
  ]);
  await move('Store cattle', 'Top', null);
  expect(await badges()).toEqual(['Store cattle 3', 'Store cattle 1']);
  await move('Store cattle', null, 'Low');
  expect(await badges()).toEqual(['Store cattle 3', 'Resting 0d']);
  await move('Store cattle', 'Low', 'Top');
  expect(await badges()).toEqual(['Resting 0d', 'Store cattle 3']);
});

test('a field counts down as stock is sold, rests from the day on which the last went, and holds no newcomers', async () => {
  await heifers('Finishers', '2025-01-01', 'a', 'b');
  await move('Finishers', 'Top');
  await off('2027-03-20', 'a');
  await heifers('Finishers', '2025-01-01', 'c');
  expect(await badges()).toEqual(['Finishers 1', '']);
  itIs('2027-03-25');
  await off('2027-03-22', 'b');
  expect(await badges()).toEqual(['Resting 3d', '']);
  await move('Finishers', 'Top');
  expect(await lineOf('Top')).toBe('Finishers 1 in since 25 Mar — day 1');
  expect((await listFieldEvents('Top')).map(({ happenedOn, note, amount }) => [happenedOn, note, amount])).toEqual([
    ['2027-03-25', '1 Finishers went in', 1],
    ['2027-03-22', 'Finishers came out after 2 days', 2],
    ['2027-03-20', '2 Finishers went in', 2],
  ]);
});

test('who comes home unsold, or wasn’t sold at all, is in its field again, unless stock was moved on a later day', async () => {
  await heifers('Finishers', '2025-01-01', 'a', 'b');
  await heifers('Breeding', '2020-01-01', 'cow');
  await move('Finishers', 'Top');
  await off('2027-03-20', 'a');
  await recordDeath({ animalId: 'b', date: '2027-03-20' });
  await move('Breeding', 'Low');
  expect(await badges()).toEqual(['Resting 0d', 'Breeding 1']);
  itIs('2027-03-21');
  await recordMovements(['a'], { direction: 'on', place: 'Mart', date: '2027-03-21' });
  await takeBack(animal({ id: 'b', status: 'dead' }));
  expect(await badges()).toEqual(['Finishers 2', 'Breeding 1']);

  await off('2027-03-21', 'a', 'b');
  itIs('2027-03-22');
  await move('Breeding', null);
  await recordMovements(['a'], { direction: 'on', place: 'Mart', date: '2027-03-22' });
  expect(await badges()).toEqual(['Resting 1d', 'Resting 0d']);
});

test('a field rests from the day of the sale, though a list took the cattle off first', async () => {
  await heifers('Finishers', '2025-01-01', 'a');
  await move('Finishers', 'Top');
  itIs('2027-03-30');
  await markGone([animal({ id: 'a' })], 'moved_off', '2027-03-30');
  expect(await badges()).toEqual(['Resting 0d', '']);
  itIs('2027-03-31');
  await off('2027-03-22', 'a');
  expect(await badges()).toEqual(['Resting 9d', '']);
});

test('at a stay that came without its list is all of its group, and stays there from the next start on', async () => {
  await heifers('Youngstock', '2026-07-01', 'a');
  await heifers('Calf', '2027-01-01', 'b');
  const stay = { headCount: null, inOn: '2027-03-20', outOn: null, createdAt: '' };
  await applyFieldTablesFromPull({ grazing: [{ ...stay, id: '1', fieldId: 'Top', groupKey: 'cattle:Youngstock' }] });
  await move('Calf', 'Low');
  await write((db) => db.run(`UPDATE grazing SET animalIds = NULL WHERE fieldId = 'Low'`));
  leaveDb();
  await setAnimalGroupMany(['a', 'b'], 'Store cattle');
  expect(await badges()).toEqual(['Store cattle 1', 'Store cattle 1']);
});

test.each([
  ['sold', 'cattle:Finishers'],
  ['sold before others joined the group', 'left:cattle:Finishers'],
])('a field that an older version kept for those who were %s rests since then', async (_, groupKey) => {
  await heifers('Finishers', '2025-01-01', 'a');
  await off('2027-03-22', 'a');
  if (groupKey.startsWith('left:')) await heifers('Finishers', '2025-01-01', 'b');
  const stay = { headCount: 1, inOn: '2027-03-20', outOn: null, createdAt: '' };
  await applyFieldTablesFromPull({ grazing: [{ ...stay, id: '1', fieldId: 'Top', groupKey }] });
  itIs('2027-03-25');
  expect(await badges()).toEqual(['Resting 3d', '']);
  await heifers('Breeding', '2020-01-01', 'cow');
  await move('Breeding', 'Low');
  expect((await listFieldEvents('Top')).map(({ id, note }) => [id, note])).toEqual([
    ['out-1', 'Finishers came out after 2 days'],
  ]);
});

test('a group that goes in bit by bit, or with newcomers, comes out as one', async () => {
  await heifers('Store cattle', '2026-01-01', 'a', 'b');
  await move('Store cattle', 'Top');
  itIs('2027-05-20');
  await heifers('Store cattle', '2026-01-01', 'c');
  await move('Store cattle', 'Top', null);
  itIs('2027-05-22');
  await heifers('Store cattle', '2026-01-01', 'd');
  const group = (await badgeContext()).groups[0]!;
  await moveGroup({ group, from: 'Top', toFieldId: 'Low', headCount: 4 });
  expect(await badges()).toEqual(['Resting 0d', 'Store cattle 4']);
  expect((await listFieldEvents('Top'))[0]).toMatchObject({ note: 'Store cattle came out after 63 days', amount: 3 });
});

test('a wrong “went in” can be deleted, also once they have grown up', async () => {
  await heifers('Youngstock', '2026-07-01', 'a');
  await move('Youngstock', 'Top');
  itIs('2027-07-01');
  await advanceGroups();
  await removeFieldEvent((await listFieldEvents('Top'))[0]!);
  expect(await badges()).toEqual(['', '']);
  expect(await storedStays()).toEqual([]);
});

test('counted sheep are in their field until they are sold; who came later was never there', async () => {
  await lambsBorn(30, '2027-03-20');
  await moveFlock({ group: 'Ewe lambs', direction: 'on', place: 'Market', date: '2027-03-20', count: 50 });
  await move('Lambs', 'Top');
  await move('Ewe lambs', 'Low');
  const sale = { group: 'Lambs', direction: 'off', place: 'Market', date: '2027-03-20', breed: 'Texel' } as const;
  await moveFlock({ ...sale, count: 10 });
  await moveFlock({ ...sale, group: 'Ewe lambs', count: 45 });
  await lambsBorn(5, '2027-03-20');
  expect(await badges()).toEqual(['Lambs 20', 'Ewe lambs 5']);
  itIs('2027-03-25');
  await moveFlock({ ...sale, count: 25, date: '2027-03-23' });
  await lambsBorn(2, '2027-03-25');
  expect(await badges()).toEqual(['Resting 2d', 'Ewe lambs 5']);
  await move('Lambs', 'Low');
  expect(await badges()).toEqual(['Resting 2d', 'Lambs 2 · Ewe lambs 5']);
});
