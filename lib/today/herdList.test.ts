import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { saveDeaths } from '@/lib/herd/death';
import { cattleToGo, newMovement, saveMovement } from '@/lib/herd/movement/movement';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { buildRegister } from '@/lib/records/register';
import { save } from '@/lib/store/db';
import { listAnimals, recordDeath, type AnimalRecord } from '@/lib/store/herd/animals';
import { markManyReported, reportsDue, setFilingManagedByUs } from '@/lib/store/herd/reports';
import { takeBack } from '@/lib/store/herd/takeBack';
import { setMeta } from '@/lib/store/meta';
import { insert } from '@/lib/store/rows';
import { followHerdList } from './herdList';

freshFarm();
const host = freshHost();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2025-03-30T06:00Z') });
  return () => vi.useRealTimers();
});

/** BCMS's list of this morning. Whose mother counts has her tag behind its own. */
const listed = (
  tags: string[],
  { count = tags.length as number | null, takenAt = '2025-03-30T04:00:00Z', cameOn = '' } = {},
) => {
  const animals = tags
    .map((tag) => tag.split(' of '))
    .map(([tag, dam = 'UK9']) => `1,A,0,${tag},LIM,F,01/05/2020,${dam},,,${cameOn}`);
  const csv = ['REF,H,CHD,30/03/2025,x', ...animals, ...(count === null ? [] : [`1,T,${count}`])].join('\n');
  host.answers.bcmsHerd = { takenAt, csv };
};

/** A cow that BCMS has known for years. */
const known = { dob: '2020-05-01', createdAt: '2020-05-02T08:00:00Z', passportAppliedAt: '2020-05-10' };
const keep = (...cattle: Partial<AnimalRecord>[]) => keepAnimals(...cattle.map((cow) => ({ ...known, ...cow })));

const here = async () =>
  (await listAnimals())
    .filter(({ status }) => status === 'on_farm')
    .map(({ tag }) => tag)
    .sort();

test('without the agency the list only fills blanks, and tells how much differs', async () => {
  await keep({ breed: null }, {}, {});
  listed(['UK0', 'UK7']);
  expect(await followHerdList()).toBeUndefined(); // no farm code
  await createFarmBackup('Hill Farm');
  expect(await followHerdList()).toEqual({ toAdd: 1, gone: 2 });
  expect(await here()).toEqual(['UK0', 'UK1', 'UK2']);
  expect((await listAnimals('UK0'))[0]?.breed).toBe('Limousin');
  listed(['UK0', 'UK1', 'UK2']);
  expect(await followHerdList()).toBeNull();
  listed(['UK0'], { count: 2 }); // cut short
  expect(await followHerdList()).toBeUndefined();
});

test('as the agent it adds and takes off, once, whoever asks', async () => {
  await keep({}, {});
  await createFarmBackup('Hill Farm');
  await setFilingManagedByUs(true);
  listed(['UK0', 'UK7']);
  expect(await Promise.all([followHerdList(), followHerdList(), followHerdList()])).toEqual([null, null, null]);
  expect(await here()).toEqual(['UK0', 'UK7']);
  expect((await listAnimals('UK1'))[0]?.status).toBe('moved_off');
});

test.each([
  // long known here, of them on the list, typed in lately
  [60, 0, 0, 'asks'],
  [60, 35, 0, 'asks'], // the list of one of the farm's two holdings
  [40, 6, 0, 'asks'], // 34 may have been sold
  [60, 53, 0, 'asks'],
  [60, 54, 0, 'acts'],
  [5, 2, 0, 'asks'],
  [4, 2, 0, 'acts'],
  [3, 1, 0, 'asks'],
  [3, 2, 0, 'acts'],
  [2, 1, 0, 'acts'],
  [1, 0, 0, 'asks'],
  [1, 0, 9, 'asks'],
  [0, 0, 9, 'acts'], // a first import
])(
  'of %i cattle that BCMS knows its list names %i, beside %i new ones: the agent %s',
  async (known, named, lately, does) => {
    const added = { createdAt: '2025-03-29T08:00:00Z' };
    await keep(...Array.from({ length: known + lately }, (_, i) => (i < known ? {} : added)));
    await createFarmBackup('Hill Farm');
    await setFilingManagedByUs(true);
    const before = await here();
    const tags = [...Array.from({ length: named }, (_, i) => `UK${i}`), 'NEW'];
    listed(tags);
    const asks = does === 'asks';
    for (let look = 0; look < 2; look++)
      expect(await followHerdList()).toEqual(asks ? { toAdd: 1, gone: known - named } : null);
    const stay = before.filter((tag) => tags.includes(tag) || Number(tag.slice(2)) >= known);
    expect(await here()).toEqual(asks ? before : ['NEW', ...stay]);
  },
);

test('what BCMS has had no time to know stays on the farm', async () => {
  const day = '2025-03-24'; // six days before the list
  const report = { kind: 'movement_on', happenedAt: '2020-06-01', dueDate: '2020-06-04', createdAt: '' };
  await keep(
    { tag: 'GONE' },
    { tag: 'GONE TOO', dob: null, arrivedOn: '2025-03-23', passportAppliedAt: null, createdAt: '2025-03-23T09:00:00Z' },
    { tag: 'BORN', dob: day },
    { tag: 'CAME', arrivedOn: day },
    { tag: 'ENTERED', createdAt: `${day}T09:00:00Z` },
    { tag: 'APPLIED', passportAppliedAt: day },
    { tag: 'NOT APPLIED', passportAppliedAt: null },
    { tag: 'REPORTED' },
    { tag: 'TO REPORT' },
    { tag: 'FILING' },
    { tag: 'UK5' },
    { tag: 'UK6' },
  );
  await save(async (db) => {
    await insert(db, 'reports', { ...report, id: 'r7', animalId: '7', animalTag: 'REPORTED', reportedAt: day });
    await insert(db, 'reports', { ...report, id: 'r8', animalId: '8', animalTag: 'TO REPORT' });
  });
  await createFarmBackup('Hill Farm');
  listed(['UK5', 'UK6', 'UK7']);
  await setMeta('ctsBirths', [{ animalId: '9', inBatch: true, note: null }]);

  expect(await followHerdList()).toEqual({ toAdd: 1, gone: 2 });
  await setFilingManagedByUs(true);

  const all = await here();
  listed(['UK5', 'UK6', 'UK7'], { count: null });
  await followHerdList();
  expect(await here()).toEqual([...all, 'UK7'].sort()); // without its closing count the list takes nothing off
  listed(['UK5', 'UK6', 'UK7']);
  await followHerdList();
  expect(await here()).toEqual([...all.filter((tag) => !tag.startsWith('GONE')), 'UK7'].sort());
});

test.each([false, true])(
  'cattle whose death was taken back stay, and Home says that BCMS lacks them; as the agent: %s',
  async (isAgent) => {
    await keep(...Array.from({ length: 30 }, () => ({})));
    await recordDeath({ animalId: '0', date: '2025-03-29' });
    await markManyReported((await reportsDue()).map(({ id }) => id));
    await takeBack({ id: '0', status: 'dead' });
    await createFarmBackup('Hill Farm');
    await setFilingManagedByUs(isAgent);
    const before = await here();
    listed(before.filter((tag) => tag !== 'UK0'));
    expect(await followHerdList()).toEqual({ toAdd: 0, gone: 1 });
    expect(await here()).toEqual(before);
    listed(before);
    expect(await followHerdList()).toBeNull();
  },
);

test('what a list took off is back when a later one has it, unless it was sold or died', async () => {
  await keep(...Array.from({ length: 40 }, () => ({})));
  await createFarmBackup('Hill Farm');
  await setFilingManagedByUs(true);
  const herd = await here();
  listed(herd.slice(3));
  await followHerdList();
  expect(await here()).toEqual(herd.slice(3));

  const taken = (tag: string) => cattleToGo().then((cattle) => cattle.filter((cow) => cow.tag === tag));
  const [sold] = [await taken(herd[0]!), await new Promise((later) => setTimeout(later, 2))];
  await saveMovement({ ...newMovement('2025-03-27'), place: 'Hexham', going: sold });
  await saveDeaths({ dead: await taken(herd[1]!), date: '2025-03-26' });
  const { rows } = await buildRegister();
  const left = rows.filter(({ offTo, notes }) => offTo || notes);
  expect(left.map(({ offDate, offTo, notes }) => [offDate, offTo, notes])).toEqual([
    ['27/03/25', 'Hexham', ''],
    ['26/03/25', 'Died on holding', 'Died on holding'],
    ['', '', 'Moved off, day not known'],
  ]);
  listed(herd); // BCMS hasn't heard of the two yet
  await followHerdList();
  expect(await here()).toEqual(herd.slice(3)); // the list is older than what was read of it
  listed(herd, { takenAt: '2025-03-31T04:00:00Z' });
  await followHerdList();
  expect(await here()).toEqual(herd.slice(2));
  expect((await buildRegister()).rows.filter(({ notes }) => notes.includes('not known'))).toEqual([]);
});

test.each([
  ['', null],
  ['31/03/2025', '2025-03-31'],
])(
  'a calf that a list took off is back by its mother and birthday, too, under the farm’s own tag: %j',
  async (cameOn, arrivedOn) => {
    const damTag = 'UK341234100017';
    await keep({}, {}, {}, { tag: 'UK341234700118', damTag });
    await createFarmBackup('Hill Farm');
    await setFilingManagedByUs(true);
    const herd = await here();
    const others = herd.slice(0, -1);
    listed(others);
    await followHerdList();
    expect(await here()).toEqual(others);
    listed([...others, `UK341234300114 of ${damTag}`], { takenAt: '2025-03-31T04:00:00Z', cameOn });
    await followHerdList();
    expect(await here()).toEqual(herd);
    expect(await listAnimals('UK341234700118')).toMatchObject([{ arrivedOn }]);
  },
);

test('without a sync before it nothing is changed, and another phone’s news count', async () => {
  await keep({}, {});
  const farm = await createFarmBackup('Hill Farm');
  await setFilingManagedByUs(true);
  listed(['UK0', 'UK7']);
  host.fault = (_path, action) => (action === 'push' ? 'lost' : undefined);
  expect(await followHerdList()).toBeNull();
  expect(await here()).toEqual(['UK0', 'UK1']);

  host.fault = () => undefined;
  const theirs = { ...known, id: 'theirs', tag: 'UK7', species: 'cattle', status: 'dead' };
  host.db
    .prepare(`INSERT INTO records (farm, tbl, id, row) VALUES (?, 'animals', 'theirs', ?)`)
    .run(farm, JSON.stringify(theirs));
  await followHerdList();
  expect(await here()).toEqual(['UK0']);
});
