import { tagKey } from '@/lib/base/compareTags';
import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { pack, packFor } from '@/lib/base/regions';
import { listIn, maybe, shape, textIn, yesNoIn, type Reader } from '@/lib/base/shape';
import { isSheepTag, isTag } from '@/lib/base/tags';
import { save, select, write, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { metaOrNone, metasOrNone, setMeta } from '@/lib/store/meta';
import { insertAll, saveMany, update, type NewRow } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import { monthsOld } from './ages';
import type { AnimalRecord, AnimalSpecies } from './animals';
import { newReportIds } from './reportIds';

/** England's. Each region's own days, which a movement's report goes by, stand in its pack as `reportDays`. */
export const MOVEMENT_REPORT_DAYS = packFor('GB-ENG').livestock.reportDays;
export const DEATH_REPORT_DAYS = 7;
export const PASSPORT_RETURN_DAYS = 7;
export const BSE_SAMPLING_MONTHS = 48;
export const HERD_CHECK_DAYS = 28;

/** Where the passports of dead cattle are sent back to. */
export const BCMS_ADDRESS = 'BCMS, Curwen Road, Workington, Cumbria, CA14 2DD';

export type ReportKind = 'movement_on' | 'movement_off' | 'death';
export type RegulatoryReport = Row<'reports', { kind: ReportKind }>;

type NewReport = Pick<RegulatoryReport, 'animalId' | 'animalTag' | 'kind' | 'happenedAt'> & { place?: string | null };

const newReport = (report: NewReport, id: string): NewRow<'reports'> => ({
  ...report,
  id,
  dueDate: addDays(report.happenedAt, report.kind === 'death' ? DEATH_REPORT_DAYS : pack().livestock.reportDays),
  createdAt: nowIso(),
});

/**
 * Writes down what the cattle register is owed, for a whole herd in as few statements as for one, and gives the reports'
 * ids. Gives no notice.
 */
export async function openReports(db: Db, reports: readonly NewReport[]) {
  const days = reports.map(({ happenedAt }) => happenedAt);
  const idFor = await newReportIds(db, days);
  const rows = reports.map((report) => newReport(report, idFor(report)));
  await insertAll(db, 'reports', rows, 'INSERT OR IGNORE');
  return rows.map(({ id }) => id);
}

export const openReport = (db: Db, report: NewReport) => openReports(db, [report]);

/** When something is due that no day can be read for: now, rather than never. */
const dueOn = (day: string, days: number, today: string) => (isDay(day) ? addDays(day, days) : today);

type Subject = Pick<Row<'animals'>, 'species' | 'tag'>;

/**
 * Whether the cattle register is to hear of what became of an animal, and gets its passport back. It keeps no sheep, and
 * never knew of a calf that died before it was tagged.
 */
export const concernsBcms = (kind: ReportKind, { species, tag }: Subject) =>
  species !== 'sheep' && (kind !== 'death' || !!tagKey(tag));

/** What an animal is that this phone knows only by its tag. */
const speciesOf = (tag: string): AnimalSpecies => (isSheepTag(tag) ? 'sheep' : 'cattle');

type Dead = Subject & Pick<Row<'animals'>, 'dob' | 'arrivedOn' | 'passportAppliedAt'>;

/**
 * Whether an animal that died leaves a passport to send back. A calf that was born here and died within its days to be
 * registered has none, unless it was applied for: `registering` are those for which the farm's agent is doing that.
 */
export function leavesPassport(
  { dob, arrivedOn, passportAppliedAt, ...animal }: Dead & { id: string | null },
  diedOn: string,
  registering: ReadonlySet<string | null>,
) {
  const { features, livestock } = pack();
  if (!features.passports || !concernsBcms('death', animal)) return false;
  if (passportAppliedAt || arrivedOn || registering.has(animal.id) || !isDay(dob) || !isDay(diedOn)) return true;
  return diedOn > addDays(dob, livestock.passportDays);
}

/** What the register holds on an animal; only the report's own words tell of one that isn't on it any more. */
type Reported = RegulatoryReport & { [Column in keyof Dead | 'status']: Row<'animals'>[Column] | null };

/**
 * Of the reports that `which` picks those that concern the cattle register. All deaths are written down, on this phone
 * and on others: each is a record of the farm too.
 */
async function bcmsReports(which: string) {
  const reports = await select<Reported>(
    undefined,
    `SELECT reports.*, species, tag, dob, arrivedOn, passportAppliedAt, status
     FROM reports LEFT JOIN animals ON animals.id = animalId WHERE ${which}`,
  );
  return reports.flatMap(({ species, tag, dob, arrivedOn, passportAppliedAt, status, ...owed }) => {
    const { kind, animalId: id, animalTag } = owed;
    const animal = {
      id,
      species: species ?? speciesOf(animalTag),
      tag: tag ?? animalTag,
      dob,
      arrivedOn,
      passportAppliedAt,
      status,
    };
    if (!concernsBcms(kind, animal)) return [];
    // It goes by the number that the register has today: it may have been tagged since, or put right on another phone.
    const report: RegulatoryReport = { ...owed, animalTag: [tag, animalTag].find(isTag) ?? animalTag };
    return [{ report, animal }];
  });
}

export type DueReport = RegulatoryReport & {
  daysLeft: number;
  /** The animal is on the register as dead or moved off. */
  hasLeft: boolean;
};

/** The reports still owed to the cattle register, first due first. */
export async function reportsDue(): Promise<DueReport[]> {
  const today = todayIso();
  const owed = await bcmsReports(`COALESCE(reportedAt, '') = '' ORDER BY dueDate, reports.createdAt`);
  return owed.map(({ report, animal }) => {
    const dueDate = dueOn(report.dueDate, 0, today);
    const hasLeft = !!animal.status && animal.status !== 'on_farm';
    return { ...report, dueDate, daysLeft: daysBetween(today, dueDate), hasLeft };
  });
}

export const markReported = (reportId: string, open?: Db) =>
  save((db) => update(db, 'reports', reportId, { reportedAt: todayIso() }), open);

/** Marks the listed reports as made today, and says how many ids it was given. */
export const markManyReported = (ids: readonly string[], open?: Db) =>
  saveMany('reports', ids, { reportedAt: todayIso() }, open);

export type PassportToReturn = {
  reportId: string;
  animalTag: string;
  diedOn: string;
  returnedAt: string | null;
  dueDate: string;
  daysLeft: number;
};

/** The passports of dead cattle that have yet to be posted back, first death first. */
export async function passportsToReturn(): Promise<PassportToReturn[]> {
  const today = todayIso();
  const [deaths, registering] = await Promise.all([
    bcmsReports(`kind = 'death' AND COALESCE(passportReturnedAt, '') = '' ORDER BY happenedAt`),
    calvesBeingRegistered(),
  ]);
  return deaths.flatMap(({ report, animal }) => {
    const { id: reportId, animalTag, happenedAt: diedOn, passportReturnedAt: returnedAt } = report;
    if (!leavesPassport(animal, diedOn, registering)) return [];
    const dueDate = dueOn(diedOn, PASSPORT_RETURN_DAYS, today);
    return [{ reportId, animalTag, diedOn, returnedAt, dueDate, daysLeft: daysBetween(today, dueDate) }];
  });
}

/** How many days one counts as late. Few farmers tick off what they have posted: it would be spoken of for ever. */
const MOST_LATE = 28;

/** Those that the farmer is told of, wherever that is. */
export const passportsToMention = async () =>
  (await passportsToReturn()).filter(({ daysLeft }) => daysLeft >= -MOST_LATE);

export const markPassportReturned = (reportId: string, open?: Db) =>
  save((db) => update(db, 'reports', reportId, { passportReturnedAt: todayIso() }), open);

export type FallenStockEntry = Pick<AnimalRecord, 'tag' | 'dob' | 'sex' | 'maleType' | 'femaleType'> & {
  reportId: string;
  animalId: string | null;
  animalTag: string;
  diedOn: string;
  collector: string | null;
  consignmentNo: string | null;
  collectedAt: string | null;
  species: AnimalSpecies;
  /** Of cattle alone. */
  needsBseSampling: boolean;
};

export const needsBseSampling = (dob: string | null, diedOn: string) =>
  isDay(dob) && isDay(diedOn) && monthsOld(dob, diedOn) >= BSE_SAMPLING_MONTHS;

/** Every death on the farm with what became of the carcase, latest first. */
export async function fallenStock(): Promise<FallenStockEntry[]> {
  type Death = Omit<FallenStockEntry, 'species' | 'needsBseSampling'> & { species: AnimalSpecies | null };
  const deaths = await select<Death>(
    undefined,
    `SELECT r.id AS reportId, r.animalId, r.animalTag, r.happenedAt AS diedOn, r.collector, r.consignmentNo, r.collectedAt,
       COALESCE(a.tag, '') AS tag, a.dob, a.sex, a.maleType, a.femaleType, a.species
     FROM reports r LEFT JOIN animals a ON a.id = r.animalId WHERE r.kind = 'death' ORDER BY r.happenedAt DESC`,
  );
  return deaths.map((death) => {
    const species = death.species ?? speciesOf(death.animalTag);
    return { ...death, species, needsBseSampling: species !== 'sheep' && needsBseSampling(death.dob, death.diedOn) };
  });
}

type Disposal = { reportId: string; collector: string; consignmentNo?: string | null; collectedAt?: string | null };

/** Records who collected a dead animal. */
export const recordDisposal = ({ reportId, collector, consignmentNo, collectedAt }: Disposal, open?: Db) =>
  save((db) => update(db, 'reports', reportId, { collector, consignmentNo, collectedAt }), open);

/** The farm's usual fallen-stock collector. */
export async function getCollector(open?: Db) {
  const { collectorName, collectorPhone } = await metasOrNone(['collectorName', 'collectorPhone'], open);
  return { name: collectorName, phone: collectorPhone };
}

/** Gives no notice: both settings travel with the next exchange of settings. */
export const setCollector = (name: string, phone: string, open?: Db) =>
  write(async (db) => {
    await setMeta('collectorName', name.trim(), db);
    await setMeta('collectorPhone', phone.trim(), db);
  }, open);

/** Whether the service host files the farm's births, movements and deaths with the cattle register: with BCMS alone it can. */
export const getFilingManagedByUs = async (open?: Db) =>
  pack().features.appointAgent && (await metaOrNone('filingManagedByUs', open));

export const setFilingManagedByUs = (managed: boolean, open?: Db) =>
  save((db) => setMeta('filingManagedByUs', managed, db), open);

/** How the service host stands with registering a birth: `note` says why it hasn't yet been able to. */
export type CtsBirth = { animalId: string; inBatch: boolean; note: string | null };

/** The births that the service host still has to register. */
export const ctsBirths = async (open?: Db) => birthsIn(await metaOrNone('ctsBirths', open)) ?? [];

const birthsIn: Reader<CtsBirth[]> = listIn(
  shape({ animalId: textIn, inBatch: maybe(yesNoIn, false), note: maybe<string | null>(textIn, null) }),
);

/** The calves whose births the service host, as the farm's agent, has under way: their passports are applied for. */
export async function calvesBeingRegistered(open?: Db): Promise<ReadonlySet<string | null>> {
  const [isAgent, births] = await Promise.all([getFilingManagedByUs(open), ctsBirths(open)]);
  return new Set(isAgent ? births.flatMap(({ animalId, inBatch }) => (inBatch ? [animalId] : [])) : []);
}

export const birthFiling = async (animalId: string) =>
  (await ctsBirths()).find((birth) => birth.animalId === animalId) ?? null;

export type HerdCheckStatus = { lastChecked: string | null; daysSince: number | null; due: boolean };

/** Whether the register is due to be checked against the cattle register's own list: not before a first check. */
export async function herdCheckStatus(): Promise<HerdCheckStatus> {
  const [lastChecked, isAgent] = await Promise.all([metaOrNone('lastHerdCheck'), getFilingManagedByUs()]);
  if (!lastChecked || isAgent) return { lastChecked, daysSince: null, due: false };
  const daysSince = daysBetween(lastChecked, todayIso());
  return { lastChecked, daysSince, due: daysSince >= HERD_CHECK_DAYS };
}

/** Gives no notice: the day travels with the next exchange of settings. */
export const markHerdChecked = (open?: Db) => setMeta('lastHerdCheck', todayIso(), open);
