import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { animalLabel, getAnimal, type AnimalRecord } from './animals';
import { save, select, type Db } from './db';
import type { Deadline } from './deadlines';
import { id, nowIso } from './ids';
import { readList } from './meta';
import { forgetRow, insert } from './rows';
import type { Row } from './schema';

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

export const addTbTest = ({ animalIds, ...test }: NewTest, open?: Db) =>
  save(async (db) => {
    const tested = test.kind === 'some' ? JSON.stringify(animalIds ?? []) : null;
    await insert(db, 'tb_tests', { ...test, animalIds: tested, id: id(), createdAt: nowIso() });
  }, open);

/** The newest first. */
export const listTbTests = (open?: Db) =>
  select<TbTestRecord>(open, 'SELECT * FROM tb_tests ORDER BY testedOn DESC, createdAt DESC');

export const deleteTbTest = (testId: string, open?: Db) => save((db) => forgetRow('tb_tests', testId, db), open);

const lists = new WeakMap<TbTestRecord, Set<string>>();

/** The animals that a test names: read once, however many animals are looked up in it. */
function animalsOf(test: TbTestRecord) {
  let ids = lists.get(test);
  if (!ids) lists.set(test, (ids = new Set(readList<string>(test.animalIds))));
  return ids;
}

type Tested = Pick<AnimalRecord, 'id' | 'dob' | 'arrivedOn'>;

const isYoung = ({ dob }: Tested, day: string) => isDay(dob) && daysBetween(dob, day) < TB_MIN_AGE_DAYS;

/** Whether a test clears an animal: by name, or with the herd that it was in and old enough for. */
export function coveredBy(test: TbTestRecord, animal: Tested) {
  const { testedOn } = test;
  if (test.result !== 'clear' || !isDay(testedOn)) return false;
  if (test.kind === 'some') return animalsOf(test).has(animal.id);
  return !(isDay(animal.arrivedOn) && animal.arrivedOn > testedOn) && !isYoung(animal, testedOn);
}

/** An animal may not move while it needs a test and nothing covers it. */
export type TbCover = { needsTest: boolean; validUntil: string | null; daysLeft: number | null };

const NO_TEST: TbCover = { needsTest: false, validUntil: null, daysLeft: null };

/** The tests whose clearance reaches a day, each with the last day that it holds. */
const inForce = (tests: readonly TbTestRecord[], day: string, validDays: number) =>
  tests
    .filter(({ testedOn }) => isDay(testedOn) && testedOn <= day)
    .map((test) => ({ test, until: addDays(test.testedOn, validDays) }))
    .filter(({ until }) => until >= day);

const coverOf = (animal: Tested, current: ReturnType<typeof inForce>, day: string): TbCover => {
  const ends = current.filter(({ test }) => coveredBy(test, animal)).map(({ until }) => until);
  const validUntil = ends.sort().at(-1) ?? null;
  return {
    needsTest: !isYoung(animal, day),
    validUntil,
    daysLeft: validUntil === null ? null : daysBetween(day, validUntil),
  };
};

/** An animal's cover for a move on a day. */
export function coverFor(animal: Tested, tests: readonly TbTestRecord[], day: string): TbCover {
  const validDays = pack().livestock.tbPreMovementDays;
  return validDays === null ? NO_TEST : coverOf(animal, inForce(tests, day, validDays), day);
}

export async function tbCoverFor(animalId: string, day = todayIso()): Promise<TbCover> {
  const animal = await getAnimal(animalId);
  return animal?.species === 'cattle' ? coverFor(animal, await listTbTests(), day) : NO_TEST;
}

export type TbStatus = {
  last: TbTestRecord | null;
  lastHerd: TbTestRecord | null;
  runningOut: Deadline[];
  uncovered: number;
  covered: number;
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
  };
  const validDays = pack().livestock.tbPreMovementDays;
  if (validDays === null) return status;
  const today = todayIso();
  const current = inForce(tests, today, validDays);
  for (const animal of cattle) {
    const { needsTest, validUntil, daysLeft } = coverOf(animal, current, today);
    if (!needsTest) continue;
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
export const lastHerdTest = (tests: readonly TbTestRecord[]) => tests.find(({ kind }) => kind === 'herd') ?? null;
