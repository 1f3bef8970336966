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

/**
 * Tells which animals a test speaks of: a clear one of those that it names, or of the herd that was here and old enough; any
 * other of those that it names, or of all.
 */
function speaksOf({ testedOn, kind, animalIds, result }: TbTestRecord): (animal: Tested) => boolean {
  const named = new Set(readList<string>(animalIds));
  if (result !== 'clear') return ({ id: animalId }) => !named.size || named.has(animalId);
  if (kind === 'some') return ({ id: animalId }) => named.has(animalId);
  const oldEnough = bornBy(testedOn);
  return ({ arrivedOn, dob }) => !isAfter(arrivedOn, testedOn) && !isAfter(dob, oldEnough);
}

export const coveredBy = (test: TbTestRecord, animal: Tested) =>
  test.result === 'clear' && isDay(test.testedOn) && speaksOf(test)(animal);

/** An animal may not move while it needs a test and nothing covers it. `heldBy` is the test that took its cover away. */
export type TbCover = {
  needsTest: boolean;
  validUntil: string | null;
  daysLeft: number | null;
  heldBy?: TbTestRecord;
};

const NO_COVER = { validUntil: null, daysLeft: null };
const NO_TEST: TbCover = { needsTest: false, ...NO_COVER };

/**
 * Tells the cover of animals on a day. Reactors keep the whole herd here until all of it is clear on a later day. Otherwise
 * an animal's last test counts: after a clear one it may go for so many days, after an inconclusive one it stays. Of one day
 * the clear test counts least. A doubt about the whole herd is over with any later clear test, though not each one's cover.
 */
export function coverOn(tests: readonly TbTestRecord[], day: string): (animal: Tested) => TbCover {
  const isClear = ({ result }: TbTestRecord) => result === 'clear';
  const past = tests
    .filter(({ testedOn }) => isDay(testedOn) && testedOn <= day)
    .sort((a, b) => b.testedOn.localeCompare(a.testedOn) || Number(isClear(a)) - Number(isClear(b)));
  const reactors = past.find(({ result }) => result === 'reactors');
  const since = past.filter(({ testedOn }) => testedOn > (reactors?.testedOn ?? ''));
  const ofHerd = since.filter(({ kind }) => kind === 'herd');
  const isHerdClear = ofHerd.some((test, i) => isClear(test) && test.testedOn !== ofHerd[i - 1]?.testedOn);
  const allHeldBy = isHerdClear ? undefined : reactors;
  const clearOn = since.find(isClear)?.testedOn ?? '';
  const results = since.map((test) => ({ test, isAbout: speaksOf(test) }));
  const validDays = pack().livestock.tbPreMovementDays;
  const oldEnough = bornBy(day);
  return (animal) => {
    const last = results.find(({ isAbout }) => isAbout(animal))?.test;
    const isDoubted = last && !isClear(last) && (last.kind === 'some' || last.testedOn >= clearOn);
    const heldBy = allHeldBy ?? (isDoubted ? last : undefined);
    if (heldBy) return { needsTest: true, ...NO_COVER, heldBy };
    if (validDays === null) return NO_TEST;
    const needsTest = !isAfter(animal.dob, oldEnough);
    const validUntil = last && isClear(last) ? addDays(last.testedOn, validDays) : '';
    return { needsTest, ...(validUntil < day ? NO_COVER : { validUntil, daysLeft: daysBetween(day, validUntil) }) };
  };
}

/** The test that keeps all the farm's cattle where they are on a day. */
export const herdHeldBy = (tests: readonly TbTestRecord[], day: string) =>
  coverOn(tests, day)({ id: '', dob: null, arrivedOn: null }).heldBy;

/** The reactors that still keep them there once a new test is on record. */
export function reactorsBeside(test: NewTest, tests: readonly TbTestRecord[], today: string) {
  const heldBy = herdHeldBy([newTest(test), ...tests], today);
  return heldBy?.result === 'reactors' ? heldBy : null;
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
