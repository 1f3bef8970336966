import { addDays, daysBetween, isDay, todayHere } from '@/lib/base/days';
import { readList } from '@/lib/base/json';
import { pack } from '@/lib/base/regions';
import { save, select, type Db } from '@/lib/store/db';
import { animalLabel, getAnimal, type AnimalRecord } from '@/lib/store/herd/animals';
import type { Deadline } from '@/lib/store/herd/deadlines';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type TbTestKind = 'herd' | 'some';
export type TbResult = 'clear' | 'reactors' | 'inconclusive';
export type TbTestRecord = Row<'tb_tests', { kind: TbTestKind; result: TbResult }>;

/** A younger calf moves without a test, and no herd test of such days covers it. */
export const TB_MIN_AGE_DAYS = 42;
/** How long cattle can move after a clear test, as the test's own screen puts it; cover goes by the region's rules. */
export const TB_WINDOW_DAYS = 60;

type NewTest = Pick<TbTestRecord, 'testedOn' | 'kind' | 'result'> & {
  animalIds?: readonly string[] | null;
  note?: string | null;
};

const newTest = ({ animalIds, note = null, ...test }: NewTest): TbTestRecord => ({
  ...test,
  note,
  animalIds: test.kind === 'some' ? JSON.stringify(animalIds ?? []) : null,
  id: id(),
  createdAt: nowIso(),
});

export const addTbTest = (test: NewTest, open?: Db) => save((db) => insert(db, 'tb_tests', newTest(test)), open);

/** The newest first. */
export const listTbTests = (open?: Db) =>
  select<TbTestRecord>(open, 'SELECT * FROM tb_tests ORDER BY testedOn DESC, createdAt DESC');

export const deleteTbTest = (testId: string, open?: Db) => save((db) => forgetRow('tb_tests', testId, db), open);

type Tested = Pick<AnimalRecord, 'id' | 'dob' | 'arrivedOn'>;

/** Whether a stored day comes after another; a text that is no day doesn't. */
const isAfter = (stored: string | null, day: string) => !!stored && stored > day && isDay(stored);

/** The last day of birth that is old enough for a test on a day. */
const bornBy = (day: string) => addDays(day, -TB_MIN_AGE_DAYS);

/** Tells which animals a test clears: by name, or with the herd that they were in and old enough for. */
function clearedBy(test: TbTestRecord): (animal: Tested) => boolean {
  const { testedOn } = test;
  if (test.result !== 'clear' || !isDay(testedOn)) return () => false;
  if (test.kind === 'some') {
    const named = new Set(readList<string>(test.animalIds));
    return ({ id: animalId }) => named.has(animalId);
  }
  const oldEnough = bornBy(testedOn);
  return ({ arrivedOn, dob }) => !isAfter(arrivedOn, testedOn) && !isAfter(dob, oldEnough);
}

export const coveredBy = (test: TbTestRecord, animal: Tested) => clearedBy(test)(animal);

/** An animal may not move while it needs a test and nothing covers it. `heldBy` is the test that took its cover away. */
export type TbCover = {
  needsTest: boolean;
  validUntil: string | null;
  daysLeft: number | null;
  heldBy?: TbTestRecord;
};

const NO_TEST: TbCover = { needsTest: false, validUntil: null, daysLeft: null };

/**
 * The tests up to a day, the newest first as they are listed. One that was written down again was put right: of the same
 * animals on the same day only the last result counts.
 */
function resultsBy(tests: readonly TbTestRecord[], day: string) {
  const last = new Map<string, TbTestRecord>();
  for (const test of tests) {
    const { testedOn, kind, animalIds } = test;
    const key = [testedOn, kind, ...readList<string>(animalIds).sort()].join();
    if (isDay(testedOn) && testedOn <= day && !last.has(key)) last.set(key, test);
  }
  return [...last.values()];
}

/**
 * Tells which test keeps an animal on the farm, whatever cleared it before. Reactors keep the whole herd until all of it is
 * clear on a later day; an inconclusive test keeps those that it names, or all where it names none, until they are.
 */
function heldAfter(results: readonly TbTestRecord[]): (animalId?: string) => TbTestRecord | undefined {
  const herdClearOn = results.find(({ kind, result }) => kind === 'herd' && result === 'clear')?.testedOn ?? '';
  const open = results.filter(({ result, testedOn }) => result !== 'clear' && testedOn >= herdClearOn);
  const reactors = open.find(({ result }) => result === 'reactors');
  if (reactors || !open.length) return () => reactors;
  const named = (test: TbTestRecord) => ({ test, ids: new Set(readList<string>(test.animalIds)) });
  const doubts = open.map(named);
  const clear = results.filter(({ result }) => result === 'clear').map(named);
  return (animalId = '') => {
    const clearOn = clear.find(({ ids }) => ids.has(animalId))?.test.testedOn ?? '';
    return doubts.find(({ test, ids }) => test.testedOn >= clearOn && (!ids.size || ids.has(animalId)))?.test;
  };
}

/** The test that keeps all the farm's cattle where they are on a day. */
export const herdHeldBy = (tests: readonly TbTestRecord[], day: string) => heldAfter(resultsBy(tests, day))();

/** The reactors that still keep them there once a new test is on record. */
export function reactorsBeside(test: NewTest, tests: readonly TbTestRecord[], today: string) {
  const all = [newTest(test), ...tests].sort((one, other) => other.testedOn.localeCompare(one.testedOn));
  const heldBy = herdHeldBy(all, today);
  return heldBy?.result === 'reactors' ? heldBy : null;
}

/** Tells the cover of animals on a day. What rests on the tests and the day alone is settled once for the whole herd. */
export function coverOn(tests: readonly TbTestRecord[], day: string): (animal: Tested) => TbCover {
  const results = resultsBy(tests, day);
  const heldBy = heldAfter(results);
  const clearCover = clearCoverOn(results, day);
  return (animal) => {
    const test = heldBy(animal.id);
    return test ? { needsTest: true, validUntil: null, daysLeft: null, heldBy: test } : clearCover(animal);
  };
}

/** The same by the clear tests alone. Those from before the last reactors cover nobody any more. */
function clearCoverOn(results: readonly TbTestRecord[], day: string): (animal: Tested) => TbCover {
  const validDays = pack().livestock.tbPreMovementDays;
  if (validDays === null) return () => NO_TEST;
  const oldEnough = bornBy(day);
  const reactorsOn = results.find(({ result }) => result === 'reactors')?.testedOn ?? '';
  const current = results
    .filter(({ testedOn }) => testedOn > reactorsOn)
    .map((test) => ({ test, validUntil: addDays(test.testedOn, validDays) }))
    .filter(({ validUntil }) => validUntil >= day)
    .sort((a, b) => b.validUntil.localeCompare(a.validUntil))
    .map(({ test, validUntil }) => ({ clears: clearedBy(test), validUntil, daysLeft: daysBetween(day, validUntil) }));
  return (animal) => {
    const { validUntil = null, daysLeft = null } = current.find(({ clears }) => clears(animal)) ?? {};
    return { needsTest: !isAfter(animal.dob, oldEnough), validUntil, daysLeft };
  };
}

/** An animal's cover for a move on a day. */
export const coverFor = (animal: Tested, tests: readonly TbTestRecord[], day: string) => coverOn(tests, day)(animal);

export async function tbCoverFor(animalId: string, day = todayHere()): Promise<TbCover> {
  const animal = await getAnimal(animalId);
  return animal?.species === 'cattle' ? coverFor(animal, await listTbTests(), day) : NO_TEST;
}

export type TbStatus = {
  last: TbTestRecord | null;
  lastHerd: TbTestRecord | null;
  runningOut: Deadline[];
  uncovered: number;
  covered: number;
  /** How many of those without cover a test keeps here, and the latest such test. */
  held: number;
  heldBy: TbTestRecord | null;
};

/** The herd's cover today, with the animals whose cover ends within so many days. */
export async function tbStatus(days = 14): Promise<TbStatus> {
  const [tests, cattle] = await Promise.all([
    listTbTests(),
    select<Tested & Pick<AnimalRecord, 'tag' | 'damTag' | 'breed' | 'sex'>>(
      undefined,
      `SELECT id, tag, damTag, dob, arrivedOn, breed, sex FROM animals
       WHERE status = 'on_farm' AND species = 'cattle'`,
    ),
  ]);
  const status: TbStatus = {
    last: tests.find(({ testedOn }) => isDay(testedOn)) ?? null,
    lastHerd: lastHerdTest(tests),
    runningOut: [],
    uncovered: 0,
    covered: 0,
    held: 0,
    heldBy: null,
  };
  const coverOf = coverOn(tests, todayHere());
  for (const animal of cattle) {
    const { needsTest, validUntil, daysLeft, heldBy } = coverOf(animal);
    if (!needsTest) continue;
    if (heldBy) {
      status.held++;
      if (heldBy.testedOn > (status.heldBy?.testedOn ?? '')) status.heldBy = heldBy;
    }
    if (validUntil === null || daysLeft === null) {
      status.uncovered++;
      continue;
    }
    status.covered++;
    if (daysLeft > days) continue;
    const { id: animalId, breed, sex } = animal;
    status.runningOut.push({
      animalId,
      tag: animalLabel(animal),
      kind: 'tb',
      daysLeft,
      dueDate: validUntil,
      breed,
      sex,
    });
  }
  status.runningOut.sort((a, b) => a.daysLeft - b.daysLeft);
  return status;
}

/** The latest test of the whole herd, out of a list with the newest first. */
const lastHerdTest = (tests: readonly TbTestRecord[]) =>
  tests.find(({ kind, testedOn }) => kind === 'herd' && isDay(testedOn)) ?? null;
