import { expect, test } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { writeRecords } from '@/dev/host/records';
import { todayIso } from '@/lib/base/days';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { listAnimals, type AnimalRecord } from '@/lib/store/herd/animals';
import { markGone } from '@/lib/store/herd/herdImport';
import { herdCheckStatus } from '@/lib/store/herd/reports';
import { compareAnimals, findAnimals, readHerdFile } from './importHerd';

freshFarm();
const host = freshHost();

/** Cattle that BCMS has known for years. */
const known = { sex: 'female', breed: 'Limousin', damTag: 'UK9', dob: '2020-05-01', passportAppliedAt: '2020-05-10' };
const keep = (...cattle: Partial<AnimalRecord>[]) =>
  keepAnimals(...cattle.map((cow) => ({ ...known, createdAt: '2020-05-02', ...cow }) as AnimalRecord));

const fileOf = (tags: string[], { day = '', closing = `1,T,${tags.length}` } = {}) =>
  [`1,H,CHD,${day},x`, ...tags.map((tag) => `1,A,0,${tag},LIM,F,01/05/2020,UK9,,,`), closing].join('\n');

test('what is told of a herd file, and who is missing from it: nobody unless it is complete', async () => {
  await keep({ breed: null }, {}, { dob: todayIso() });
  const read = async (...file: Parameters<typeof fileOf>) => {
    const { about, toAdd, gone } = (await readHerdFile(fileOf(...file)))!;
    return [about, toAdd.length, gone.map(({ tag }) => tag).join()];
  };
  const filled = ' Filled in missing details (breed, sex, date of birth, dam) for 1 from it.';
  const matches = ', and the count matches their own total.';
  expect(await read(['UK 0', 'UK7'])).toEqual([`Read your BCMS herd export — 2 cattle${matches}${filled}`, 1, 'UK1']);
  expect(await read(['UK0'], { day: '30/03/2025' })).toEqual([
    `Read your BCMS herd export (2025-03-30) — 1 cattle${matches}`,
    0,
    'UK1',
  ]);
  for (const closing of ['', '1,T,3'])
    expect(await read(['UK0'], { closing })).toEqual(['Read your BCMS herd export — 1 cattle.', 0, '']);
  expect(await readHerdFile(fileOf(['UK1']), {})).toMatchObject({
    about: "BCMS's own list of your holding, fetched this morning — 1 cattle.",
  });
  expect((await herdCheckStatus()).lastChecked).toBe(todayIso());
  expect(await readHerdFile(fileOf(['']))).toBeNull();
});

test('a list in another form tells who is missing only where it names half of the cattle that BCMS knows', async () => {
  const bought = { arrivedOn: todayIso(), createdAt: todayIso() };
  await keep({}, {}, {}, {}, {}, bought, bought, bought, { status: 'moved_off' });
  const compare = async (...tags: string[]) => {
    const { about, toAdd, gone } = await compareAnimals(tags.map((tag) => ({ tag })));
    return [about, toAdd.length, gone.map(({ tag }) => tag).join()];
  };
  expect(await compare('uk 1', 'UK2', 'UK3')).toEqual(['Tovo read your list — 3 animals found.', 0, 'UK0,UK4']);
  expect(await compare('UK1', 'UK2')).toEqual(['Tovo read your list — 2 animals found.', 0, '']);
  // the dealer's, from whom three came
  expect(await compare('UK5', 'UK6', 'UK7', 'UK8', 'UK9')).toEqual(['Tovo read your list — 5 animals found.', 1, '']);
  expect(await compare('UK9')).toEqual(['Tovo read your list — 1 animal found.', 1, '']);
});

test.each([
  ['a herd file', () => readHerdFile(fileOf(['UK7']))],
  ['any other list', () => compareAnimals([{ tag: 'UK7' }])],
])('before %s is compared, the other phones are heard; without signal it is compared all the same', async (_, read) => {
  const farm = await createFarmBackup('Hill Farm');
  await syncNow();
  writeRecords(host.db, farm, 'animals', [animal({ id: 'theirs', tag: 'UK7' })]);
  host.fault = (_path, action) => (action === 'push' ? 'lost' : undefined);
  expect((await read())?.toAdd).toHaveLength(1);
  host.fault = () => undefined;
  expect((await read())?.toAdd).toEqual([]);
});

test('what a list took off is back by any later one that is the farm’s own', async () => {
  await keep({}, {}, {});
  await markGone(await listAnimals('UK2'), 'moved_off', todayIso());
  const added = async (tags: string[], day = '') => {
    const lists = [await compareAnimals(tags.map((tag) => ({ tag }))), await readHerdFile(fileOf(tags, { day }))];
    return lists.map((list) => list!.toAdd.map(({ tag }) => tag).join());
  };
  expect(await added(['UK0', 'UK1', 'UK2'])).toEqual(['UK2', 'UK2']);
  expect(await added(['UK2'])).toEqual(['', 'UK2']); // who buys it has a list, too; of BCMS's own the farmer decides
  expect(await added(['UK0', 'UK1', 'UK2'], '30/03/2025')).toEqual(['UK2', '']); // it was exported before that
});

test('what the service host’s answer to a list means', async () => {
  const noSignal = { problem: ['No signal', 'Try again when you have bars.'] };
  const none = (words: string) => ({ problem: ["Couldn't find animals", words] });
  const answers: [object, object][] = [
    [{ animals: [] }, none('Check the paste has tag numbers in it.')],
    [{ animals: 'none' }, none('Check the paste has tag numbers in it.')],
    [{ error: 'All I see is a shopping list.' }, none('All I see is a shopping list.')],
    [new Refused(413, { error: 'Too long' }), none('Too long')],
    [
      {
        animals: [
          null,
          { sex: 'male' },
          { tag: 12, species: 'cow', sex: 'M', breed: { code: 'LIM' }, dob: '2025-01-01' },
        ],
      },
      { animals: [{ tag: '12', species: 'cattle', sex: null, dob: '2025-01-01' }] },
    ],
  ];
  for (const [reply, meaning] of answers) {
    host.answers['/api/herd-import'] = reply;
    expect(await findAnimals('x')).toEqual(meaning);
  }
  for (const fault of ['page', 'lost'] as const) {
    host.fault = (path) => (path === '/api/herd-import' ? fault : undefined);
    expect(await findAnimals('x')).toEqual(noSignal);
  }
  expect(await findAnimals('x', AbortSignal.abort())).toBeNull();
});

test('the local host reads what most lists say of an animal', async () => {
  const list = `Tag,born\nUK 349217 100001, 14/03/2024, Limousin X heifer\n826349217100002 steer\nUK0108442 00017 ewe\n`;
  expect(await findAnimals(list)).toEqual({
    animals: [
      { tag: 'UK349217100001', species: 'cattle', sex: 'female', dob: '2024-03-14', breed: 'Limousin X' },
      { tag: 'UK349217100002', species: 'cattle', sex: 'male', dob: null, breed: null },
      { tag: 'UK010844200017', species: 'sheep', sex: 'female', dob: null, breed: null },
    ],
  });
  expect(await findAnimals('lot 4')).toMatchObject({ problem: ["Couldn't find animals", expect.any(String)] });
});
