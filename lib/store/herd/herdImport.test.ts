import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { select, write } from '@/lib/store/db';
import { listAnimals, recordDeath, recordMovement, type AnimalRecord } from './animals';
import { recordBirth } from './births';
import { passportDeadlines } from './deadlines';
import { animalEvents } from './events';
import {
  addListed,
  bcmsDifferences,
  cattleWithBlanks,
  fillBlanksFromBcms,
  importAnimals,
  markGone,
  missingFromExport,
} from './herdImport';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2025-06-30T12:00:00Z') });
  return () => vi.useRealTimers();
});

const tags = (animals: { tag: string }[]) => animals.map(({ tag }) => tag).sort();
const details = async () =>
  (await select<{ details: string }>(undefined, 'SELECT details FROM events')).map((event) => event.details);

test('an import adds each animal once and takes those of known age to have their passports', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const list = [
    { tag: ' uk 12 ', dob: '2020-01-01', cameAssured: false, movedOn: '2025-06-01' },
    { tag: 'UK12' },
    { tag: '  ' },
    { tag: 'UK13', dob: 'unknown', species: 'sheep', cameAssured: true } as const,
  ];
  expect(await importAnimals(list)).toEqual({ added: 2, skipped: 2 });
  expect((await listAnimals()).sort((a, b) => a.tag.localeCompare(b.tag))).toMatchObject([
    { tag: 'UK 12', species: 'cattle', passportAppliedAt: '2025-06-30', cameAssured: 0, arrivedOn: '2025-06-01' },
    { tag: 'UK13', species: 'sheep', dob: null, passportAppliedAt: null, cameAssured: 1, status: 'on_farm' },
  ]);
  expect(await details()).toEqual(['Imported to register — UK 12', 'Imported to register — UK13']);
  expect(await importAnimals(list)).toEqual({ added: 0, skipped: 4 });
  expect(notice).toHaveBeenCalledTimes(2);
});

test('two phones that import one list make the same animals, and an animal tagged anew keeps its own', async () => {
  await importAnimals([{ tag: 'uk 1' }]);
  const ids = () => select(undefined, 'SELECT id FROM animals UNION ALL SELECT id FROM events');
  const first = await ids();
  await write((db) => db.run(`UPDATE animals SET tag = 'UK2'`));
  expect(await importAnimals([{ tag: 'UK1' }])).toEqual({ added: 1, skipped: 0 });
  expect(await listAnimals()).toHaveLength(2);
  await write((db) => db.run('DELETE FROM animals'));
  await importAnimals([{ tag: 'UK1' }]); // its note is there already
  await write((db) => db.run(`DELETE FROM events WHERE id NOT LIKE 'import-tag-%'`));
  expect(await ids()).toEqual(first);
});

test('code and SQL pass over the same blanks in a tag', async () => {
  const blanks = Array.from({ length: 0x10000 }, (_, i) => String.fromCharCode(i)).filter((letter) =>
    /\s/.test(letter),
  );
  const tag = `uk${blanks.join('')}1`;
  expect(await select(undefined, `SELECT ${tagKeyOf('?')} AS key`, tag)).toEqual([{ key: tagKey(tag) }]);
});

test('a list and the register are compared by tag, however it is written', async () => {
  await importAnimals([
    { tag: 'UK 1' },
    { tag: 'UK2\u00a0' },
    { tag: 'UK\t3' },
    { tag: 'UK4' },
    { tag: 'UK05', species: 'sheep' },
  ]);
  await recordBirth({ calfTag: '', damTag: '', species: 'cattle', sex: 'male', dob: '2025-06-01' });
  const dead = (await listAnimals('UK4'))[0]!;
  await recordDeath({ animalId: dead.id, date: '2025-06-02' });

  const list = [{ tag: 'uk1' }, { tag: 'UK 3' }, { tag: 'UK4' }, { tag: 'UK6' }, { tag: 'uk 6' }, { tag: '' }];
  const { toAdd, gone } = await bcmsDifferences(list);
  expect(toAdd).toEqual([{ tag: 'UK6' }, { tag: 'uk 6' }]);
  expect(tags(gone)).toEqual(['UK2']);
  expect(await missingFromExport(list)).toEqual(gone);
});

test('blanks are filled from the register, and nothing that is there is changed', async () => {
  await importAnimals([
    { tag: 'UK 1', sex: 'male' },
    { tag: 'UK2' },
    { tag: 'IE3' },
    { tag: 'UK05', species: 'sheep' },
  ]);
  expect((await cattleWithBlanks()).sort()).toEqual(['UK1', 'UK2']);
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const list = [
    { tag: 'UK1', breed: 'Old' },
    { tag: 'uk1', sex: 'female', dob: '2020-01-01', breed: 'Limousin', damTag: 'UK9' } as const,
    { tag: 'UK2', dob: 'unknown', breed: '' },
    { tag: 'UK05', breed: 'Texel' },
  ];
  expect(await fillBlanksFromBcms(list)).toBe(1);
  const filled = { sex: 'male', dob: '2020-01-01', breed: 'Limousin', damTag: 'UK9', passportAppliedAt: '2025-06-30' };
  expect(await listAnimals('UK 1')).toMatchObject([filled]);
  expect(await listAnimals('UK2')).toMatchObject([{ dob: null, breed: null, passportAppliedAt: null }]);
  expect(await passportDeadlines()).toEqual([]);
  expect(await fillBlanksFromBcms(list)).toBe(0);
  expect(notice).toHaveBeenCalledTimes(1);
});

test('cattle that are gone leave with an event and without a report', async () => {
  await importAnimals([{ tag: 'UK1' }, { tag: 'UK2' }]);
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const [one, two] = (await listAnimals()) as [AnimalRecord, AnimalRecord];
  expect(await markGone([], 'dead', '2025-06-30')).toBe(0);
  expect(await markGone([one], 'dead', '2025-06-30')).toBe(1);
  expect(await markGone([two], 'moved_off', '2025-06-30')).toBe(1);
  expect(notice).toHaveBeenCalledTimes(2);
  expect((await listAnimals()).map(({ status }) => status).sort()).toEqual(['dead', 'moved_off']);
  expect((await details()).slice(2)).toEqual([
    'Died — no longer on the BCMS herd export',
    'Moved off — no longer on the BCMS herd export',
  ]);
  expect(await select(undefined, 'SELECT id FROM reports')).toEqual([]);
});

test('one that comes on days after a list took it off may have been away for long: it is a newcomer', async () => {
  await keepAnimals({ arrivedOn: '2022-05-12' });
  await markGone(await listAnimals(), 'moved_off', '2025-06-28');
  await recordMovement({ animalId: '0', direction: 'on', place: 'Hawes', date: '2025-06-30' });
  expect(await listAnimals()).toMatchObject([{ status: 'on_farm', arrivedOn: '2025-06-30' }]);
});

test.each([
  ['2025-06-29', { arrivedOn: '2025-06-29', cameAssured: null }, ['2025-06-29', '2025-06-28', '2022-05-12']],
  ['2022-05-12', { arrivedOn: '2022-05-12', cameAssured: 1 }, []],
  [null, { arrivedOn: '2022-05-12', cameAssured: 1 }, []],
])('one taken off by a list, and come on %s by a later one, was away only if that is since', async (day, is, moves) => {
  await keepAnimals({ arrivedOn: '2022-05-12', cameAssured: 1 });
  vi.setSystemTime('2025-06-28T12:00:00Z');
  await markGone(await listAnimals(), 'moved_off', '2025-06-28');
  await addListed([{ tag: 'UK0', movedOn: day }]);
  expect(await listAnimals()).toMatchObject([{ status: 'on_farm', ...is }]);
  expect((await animalEvents('0')).map(({ happenedAt }) => happenedAt)).toEqual(moves);
});

const DAM = 'UK341234100017';
const [A, B] = ['UK341234300114', 'UK341234400115'];

test.each<[calves: string[], onList: string[], otherTags: Record<string, string[]>]>([
  [[''], [A], { '': [A] }],
  [['114'], [A], { 114: [A] }],
  [['UK341234700118'], [A], { UK341234700118: [A] }],
  [[A], [A], {}],
  // twins
  [[A, ''], [A, B], { '': [B] }],
  [['114', '115'], [A, B], { 114: [A, B], 115: [A, B] }],
  [[''], [A, B], { '': [A, B] }], // nothing tells which of them isn't recorded
])(
  'of calves of one birth, tagged %j here and %j on the list, none is there twice',
  async (calves, onList, tagsFound) => {
    const birth = { damTag: DAM, dob: '2025-06-01' };
    for (const calfTag of calves) await recordBirth({ ...birth, calfTag, species: 'cattle', sex: 'female' });
    const other = { tag: 'UK341234300121', damTag: 'UK341234200018', dob: birth.dob };
    const { toAdd, gone, otherTags } = await bcmsDifferences([...onList.map((tag) => ({ tag, ...birth })), other]);
    const differing = Object.fromEntries(otherTags.map(({ animal, listed }) => [animal.tag, listed]));
    expect([toAdd, gone, differing]).toEqual([[other], [], tagsFound]);
  },
);

test('one that died or was sold under another tag isn’t there again because the list still names it', async () => {
  const birth = { damTag: DAM, dob: '2025-06-01' };
  const calf = await recordBirth({ ...birth, calfTag: '', species: 'cattle', sex: 'female' });
  await recordDeath({ animalId: calf.id, date: '2025-06-02' });
  const { toAdd, otherTags } = await bcmsDifferences([{ tag: A, ...birth }]);
  expect([toAdd, otherTags]).toMatchObject([[], [{ animal: { id: calf.id, status: 'dead' }, listed: [A] }]]);
});
