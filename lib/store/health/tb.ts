import { addDays, daysBetween, isDay, todayHere } from '@/lib/base/days';
import { readList } from '@/lib/base/json';
import { pack } from '@/lib/base/regions';
import { save, select, type Db } from '@/lib/store/db';
import { animalLabel, getAnimal, type AnimalRecord } from '@/lib/store/herd/animals';
import type { Deadline } from '@/lib/store/herd/deadlines';
import { BY_LIST } from '@/lib/store/herd/whereabouts';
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
/** Cattle with a doubtful result are tested again so many days later. */
const RETEST_DAYS = 60;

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

/** A test as it is read. */
export type TbTest = TbTestRecord & {
  /** The animals that it names; none where it is of the whole herd. */
  named: ReadonlySet<string>;
  /** Those that weren't in a test of the whole herd: away that day, or gone by the time that the vet read it. */
  missed: ReadonlySet<string>;
  /** The last day of birth that was old enough for a test of the whole herd. */
  bornBy: string;
};

/** The newest first. */
export async function listTbTests(open?: Db): Promise<TbTest[]> {
  const tests = await select<TbTestRecord>(open, 'SELECT * FROM tb_tests ORDER BY testedOn DESC, createdAt DESC');
  const absences = await select<Absence>(open, ABSENCES);
  return tests.map((test) => asRead(test, absences));
}

type Absence = { animalId: string; leftOn: string; backOn: string };

/** When animals were away that came home: each departure with the next arrival. After one by a list it came anew. */
const ABSENCES = `SELECT home.animalId, away.happenedAt AS leftOn, MIN(home.happenedAt) AS backOn
  FROM events home JOIN events away ON away.animalId = home.animalId AND +away.type = 'movement_off'
    AND (away.happenedAt, away.createdAt, away.rowid) < (home.happenedAt, home.createdAt, home.rowid)
  WHERE home.type = 'movement_on' AND NOT away.${BY_LIST} GROUP BY away.id`;

function asRead(test: TbTestRecord, absences: readonly Absence[] = []): TbTest {
  const { kind, testedOn, animalIds } = test;
  const away = absences.filter(({ leftOn, backOn }) => leftOn <= testedOn && testedOn < backOn);
  return {
    ...test,
    named: new Set(readList(animalIds)),
    missed: new Set(kind === 'herd' ? away.map(({ animalId }) => animalId) : []),
    bornBy: isDay(testedOn) ? bornBy(testedOn) : '',
  };
}

export const deleteTbTest = (testId: string, open?: Db) => save((db) => forgetRow('tb_tests', testId, db), open);

type Tested = Pick<AnimalRecord, 'id' | 'dob' | 'arrivedOn'>;

/** Whether a stored day comes after another; a text that is no day doesn't. */
const isAfter = (stored: string | null, day: string) => !!stored && stored > day && isDay(stored);

/** The last day of birth that is old enough for a test on a day. */
const bornBy = (day: string) => addDays(day, -TB_MIN_AGE_DAYS);

const isClear = ({ result }: TbTest) => result === 'clear';

/** Whether an animal was in a clear test: by name, or with the herd that was here and old enough. */
const coveredBy = (test: TbTest, { id: animalId, arrivedOn, dob }: Tested) =>
  isClear(test) &&
  (test.kind === 'some'
    ? test.named.has(animalId)
    : !test.missed.has(animalId) && !isAfter(arrivedOn, test.testedOn) && !isAfter(dob, test.bornBy));

/** The tests up to a day, the newest first. Of one day those that were clear come last: they count least. */
const testsBy = (tests: readonly TbTest[], day: string) =>
  tests
    .filter(({ testedOn }) => isDay(testedOn) && testedOn <= day)
    .sort((a, b) => b.testedOn.localeCompare(a.testedOn) || Number(isClear(a)) - Number(isClear(b)));

/** From which day on a clear test ends a doubt about the herd; null for a test that leaves none. */
export const retestFrom = ({ result, named, testedOn }: TbTest) =>
  result === 'inconclusive' && !named.size ? addDays(testedOn, RETEST_DAYS) : null;

/**
 * The test that keeps all the farm's cattle where they are on a day. Reactors do until the whole herd tests clear: on a later
 * day, with nothing else that day. A doubt that names none of them does until any test is clear from sixty days later on.
 */
export function herdHeldBy(tests: readonly TbTest[], day: string) {
  const past = testsBy(tests, day);
  const clear = past.filter(isClear);
  const otherDays = new Set(past.flatMap((test) => (isClear(test) ? [] : test.testedOn)));
  const herdClear = clear.find(({ kind, testedOn }) => kind === 'herd' && !otherDays.has(testedOn));
  return (
    past.find(({ result, testedOn }) => result === 'reactors' && testedOn > (herdClear?.testedOn ?? '')) ??
    past.find((test) => (retestFrom(test) ?? '') > (clear[0]?.testedOn ?? ''))
  );
}

/** An animal may not move while it needs a test and nothing covers it. `heldBy` is the test that took its cover away. */
export type TbCover = {
  needsTest: boolean;
  validUntil: string | null;
  daysLeft: number | null;
  heldBy?: TbTest;
};

const NO_COVER = { validUntil: null, daysLeft: null };
const NO_TEST: TbCover = { needsTest: false, ...NO_COVER };

/** Whether a test ends an animal's cover: one that wasn't clear for it or for all, or one of the herd that it missed. */
const endsCover = ({ result, named, missed }: TbTest, { id: animalId }: Tested) =>
  result === 'clear' ? missed.has(animalId) : result === 'reactors' || !named.size || named.has(animalId);

/**
 * The test that keeps an animal by name, where its last one wasn't clear. Whether it arrived after a clear one doesn't
 * matter: who was in doubt before that has only come back.
 */
function heldByName(animal: Tested, past: readonly TbTest[]) {
  const sinceEver = { ...animal, arrivedOn: null };
  const last = past.find((test) => (isClear(test) ? coveredBy(test, sinceEver) : test.named.has(animal.id)));
  return last && !isClear(last) ? last : undefined;
}

/**
 * Tells the cover of animals on a day. Unless the whole herd has to stay, an animal's last test counts: after a clear one it
 * may go for so many days, after another it stays.
 */
export function coverOn(tests: readonly TbTest[], day: string): (animal: Tested) => TbCover {
  const past = testsBy(tests, day);
  const allHeldBy = herdHeldBy(tests, day);
  const validDays = pack().livestock.tbPreMovementDays;
  const oldEnough = bornBy(day);
  return (animal) => {
    const heldBy = allHeldBy ?? heldByName(animal, past);
    if (heldBy) return { needsTest: true, ...NO_COVER, heldBy };
    if (validDays === null) return NO_TEST;
    const needsTest = !isAfter(animal.dob, oldEnough);
    const last = past.find((test) => coveredBy(test, animal) || endsCover(test, animal));
    const validUntil = last && coveredBy(last, animal) ? addDays(last.testedOn, validDays) : '';
    return { needsTest, ...(validUntil < day ? NO_COVER : { validUntil, daysLeft: daysBetween(day, validUntil) }) };
  };
}

/** What still keeps cattle here once a new test is on record: a test that keeps the whole herd, or how many are kept by name. */
export function heldBeside(test: NewTest, tests: readonly TbTest[], cattle: readonly Tested[], today: string) {
  const known = [asRead(newTest(test)), ...tests];
  const coverOf = coverOn(known, today);
  return { allBy: herdHeldBy(known, today), head: cattle.filter((animal) => coverOf(animal).heldBy).length };
}

/** An animal's cover for a move on a day. */
export const coverFor = (animal: Tested, tests: readonly TbTest[], day: string) => coverOn(tests, day)(animal);

export async function tbCoverFor(animalId: string, day = todayHere()): Promise<TbCover> {
  const animal = await getAnimal(animalId);
  return animal?.species === 'cattle' ? coverFor(animal, await listTbTests(), day) : NO_TEST;
}

export type TbStatus = {
  /** The newest first. */
  tests: TbTest[];
  last: TbTest | null;
  lastHerd: TbTest | null;
  runningOut: Deadline[];
  uncovered: number;
  covered: number;
  /** How many of those without cover a test keeps here, and the latest such test. */
  held: number;
  heldBy: TbTest | null;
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
  const dated = tests.filter(({ testedOn }) => isDay(testedOn));
  const status: TbStatus = {
    tests,
    last: dated[0] ?? null,
    lastHerd: dated.find(({ kind }) => kind === 'herd') ?? null,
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
