import { addDays, isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { readAmount, readCount } from '@/lib/base/readNumber';
import { breedName } from '@/lib/herd/breeds';
import { fullName } from '@/lib/herd/tags/untagged';
import { animalsHere, type AnimalRecord } from '@/lib/store/herd/animals';
import type { NewBreeding, ScanResult, ServiceMethod } from '@/lib/store/herd/breeding';
import { GESTATION } from '@/lib/store/herd/cowStatus';
import { flockBreeding, scanTotals, type FlockBreedingSummary } from '@/lib/store/herd/flockBreeding';
import { listGroups, type StockGroup } from '@/lib/store/herd/stockGroups';
import { getDairy } from '@/lib/store/money/dairy';
import { possibleMothers } from './birth';

/** What is asked about a service, a scan, a heat or a tupping, and what is written down for it. */

export const CATTLE_EVENTS = [
  { key: 'served', title: 'Served', sub: 'AI, or the bull went in' },
  { key: 'scan', title: 'Scanned', sub: 'In calf or empty' },
  { key: 'heat', title: 'Seen bulling', sub: 'Bulling, so she can be served' },
  { key: 'dry_off', title: 'Dried off', sub: 'Stopped milking before calving' },
] as const;

export const SHEEP_EVENTS = [
  { key: 'tup_in', title: 'Rams in', sub: 'Tupping starts' },
  { key: 'tup_out', title: 'Rams out', sub: 'Tupping done' },
  { key: 'flock_scan', title: 'Scanned', sub: "The scanner's numbers" },
] as const;

type CattleEvent = (typeof CATTLE_EVENTS)[number]['key'];
type SheepEvent = (typeof SHEEP_EVENTS)[number]['key'];

export type BreedingAnswers = {
  /** Left out until the farmer says: then the farm's stock decides. */
  species?: 'cattle' | 'sheep';
  date: string;
  /** A breed's code or name, and beside it a bull's or the rams' own names. */
  sire: string;
  sireName: string;

  cattleEvent: CattleEvent;
  cows: ReadonlySet<string>;
  method: ServiceMethod;
  result: ScanResult;
  weeks: string;

  sheepEvent: SheepEvent;
  /** The group of ewes that go to the ram, and how many of them go. */
  from: string;
  head: string;
  /** What those that go are called. */
  group: string;
  empty: string;
  singles: string;
  twins: string;
  triplets: string;
};

export type BreedingStart = { animal?: string; species?: string; group?: string; kind?: string };

export function newBreeding({ animal, species, group = '', kind }: BreedingStart, today: string): BreedingAnswers {
  return {
    species: species ? (species === 'sheep' ? 'sheep' : 'cattle') : undefined,
    date: today,
    sire: '',
    sireName: '',
    cattleEvent: CATTLE_EVENTS.find(({ key }) => key === kind)?.key ?? 'served',
    cows: new Set(animal ? [animal] : []),
    method: 'ai',
    result: 'in_calf',
    weeks: '',
    sheepEvent: 'tup_in',
    from: '',
    head: '',
    group,
    empty: '',
    singles: '',
    twins: '',
    triplets: '',
  };
}

/** What the farm has to choose from. */
export type BreedingStock = {
  cows: readonly AnimalRecord[];
  ewes: readonly StockGroup[];
  tupping: readonly FlockBreedingSummary[];
  isDairy: boolean;
  has: { cattle: boolean; sheep: boolean };
};

/** `animal` is one that the farmer came from: a heifer is offered before she is a year old. */
export async function readBreedingStock(animal: string): Promise<BreedingStock> {
  const [herd, groups, tupping, isDairy] = await Promise.all([
    animalsHere(),
    listGroups(),
    flockBreeding(),
    getDairy(),
  ]);
  const grown = new Set(possibleMothers(herd, todayIso()));
  const isOffered = (one: AnimalRecord) =>
    grown.has(one) || (one.id === animal && one.species === 'cattle' && one.sex === 'female');
  return {
    cows: herd.filter(isOffered),
    ewes: eweGroups(groups),
    tupping,
    isDairy,
    has: { cattle: groups.some(({ kind }) => kind === 'cattle'), sheep: groups.some(({ kind }) => kind === 'sheep') },
  };
}

/** The sheep groups that may hold ewes to breed from; those tagged one by one count with the others of their name. */
export function eweGroups(groups: readonly StockGroup[]) {
  const ewes = groups.filter(({ kind, label }) => kind === 'sheep' && !/^lambs?$|\b(ram|tup)|cull/i.test(label));
  return [...groupBy(ewes, ({ label }) => label).values()].map(([first, ...others]) => ({
    ...first!,
    count: others.reduce((sum, { count }) => sum + count, first!.count),
  }));
}

export const speciesOf = ({ species }: BreedingAnswers, { has }: BreedingStock) =>
  species ?? (has.sheep && !has.cattle ? 'sheep' : 'cattle');

export const pickedCows = ({ cows }: BreedingAnswers, stock: BreedingStock) =>
  stock.cows.filter(({ id }) => cows.has(id));

/** How far in calf the vet says she is; none unless it is more than nothing. */
const weeksOf = ({ weeks }: BreedingAnswers) => Math.max(0, readAmount(weeks)) || null;

// A tupping group: all ewes of a group, or some of them under a name of their own.

/** Group A to Group J: the first that is free. */
export function freeGroupName(tupping: readonly Pick<FlockBreedingSummary, 'group'>[]) {
  const taken = new Set(tupping.map(({ group }) => group.toLowerCase()));
  return [...'ABCDEFGHIJ'].map((letter) => `Group ${letter}`).find((name) => !taken.has(name.toLowerCase())) ?? 'Group';
}

export const ewesFrom = ({ from }: BreedingAnswers, { ewes }: BreedingStock) =>
  ewes.find(({ label }) => label === from);

export const allGo = ({ label, count }: StockGroup, { group }: BreedingAnswers) => ({
  head: String(count),
  group: !group.trim() || /^group [a-j]$/i.test(group.trim()) ? label : group,
});

export const someGo = ({ label }: StockGroup, { group }: BreedingAnswers, { tupping }: BreedingStock) => ({
  head: '',
  group: !group.trim() || group === label ? freeGroupName(tupping) : group,
});

/** How many ewes of the group stay behind; 0 while nobody knows, or where all go. */
export function staying(answers: BreedingAnswers, stock: BreedingStock) {
  const ewes = ewesFrom(answers, stock);
  const head = readCount(answers.head);
  return ewes && head > 0 ? Math.max(0, ewes.count - head) : 0;
}

/** Whether the tupping group has a name, and no more ewes than there are. */
export function isGroupSaid(answers: BreedingAnswers, stock: BreedingStock) {
  const ewes = ewesFrom(answers, stock);
  const head = readCount(answers.head);
  return !!answers.group.trim() && (!ewes || (head >= 1 && head <= ewes.count));
}

const SCANNED = ['empty', 'singles', 'twins', 'triplets'] as const;

export function scanOf(answers: BreedingAnswers) {
  const counts = {
    empty: readCount(answers.empty),
    singles: readCount(answers.singles),
    twins: readCount(answers.twins),
    triplets: readCount(answers.triplets),
  };
  const { ewes, lambs } = scanTotals(counts);
  const isSaid = ewes > 0 && SCANNED.every((name) => /^\d*$/.test(answers[name].trim()));
  return { counts, ewes, lambs, isSaid };
}

/** The records to write: one for each cow, or one for the sheep group. */
export function breedingRecords(answers: BreedingAnswers, stock: BreedingStock): NewBreeding[] {
  const { date: happenedOn, sheepEvent, group, from } = answers;
  if (speciesOf(answers, stock) === 'cattle') {
    const record = { species: 'cattle', happenedOn, ...aboutCow(answers) } as const;
    return pickedCows(answers, stock).map(({ id, tag }) => ({ ...record, animalId: id, animalTag: tag }));
  }
  const head = readCount(answers.head);
  const tupped = head ? { head, from: from || null } : null;
  const counts = { tup_in: tupped, tup_out: null, flock_scan: scanOf(answers).counts }[sheepEvent];
  return [
    {
      species: 'sheep',
      kind: sheepEvent,
      happenedOn,
      groupKey: group.trim(),
      sire: sheepEvent === 'tup_in' ? ramsOf(answers) || null : null,
      counts: counts && JSON.stringify(counts),
    },
  ];
}

function aboutCow(answers: BreedingAnswers) {
  const { cattleEvent: kind, method, sire, sireName, result } = answers;
  const name = sireName.trim() || null;
  if (kind === 'served') return { kind, method, sire: sire || name, note: sire ? name : null };
  if (kind === 'scan') return { kind, result, weeks: result === 'in_calf' ? weeksOf(answers) : null };
  return { kind };
}

/** The rams' breed and their own names share one place on the record. */
const ramsOf = ({ sire, sireName }: BreedingAnswers) => [sire, sireName.trim()].filter(Boolean).join(' · ');

type SummaryRow = [label: string, value: string | number | null | false];

export function cattleSummary(answers: BreedingAnswers, stock: BreedingStock): SummaryRow[] {
  const { cattleEvent, method, sire, sireName, result, date } = answers;
  const cows = pickedCows(answers, stock);
  const served = cattleEvent === 'served';
  const weeks = cattleEvent === 'scan' && result === 'in_calf' && weeksOf(answers);
  const sireWords = [sire && breedName(sire), sireName.trim()].filter(Boolean).join(' · ');
  return [
    ['What', cattleEvent === 'scan' ? SCAN_TITLES[result] : titleOf(CATTLE_EVENTS, cattleEvent)],
    ['Cows', cows.length > 3 ? `${cows.length} cows` : cows.map(fullName).join(', ')],
    ['How', served && { ai: 'AI', bull: 'The bull' }[method]],
    ['Sire', served && (sireWords || 'Not given')],
    ['In calf', weeks && `${weeks} weeks`],
    ['Date', date],
    ['Due about', served && isDay(date) && addDays(date, GESTATION.cattle)],
  ];
}

export function sheepSummary(answers: BreedingAnswers, stock: BreedingStock): SummaryRow[] {
  const { sheepEvent, group, from, date } = answers;
  const rams = sheepEvent === 'tup_in';
  const part = rams && staying(answers, stock) ? ` · ${readCount(answers.head)} of the ${from.toLowerCase()}` : '';
  const { ewes, lambs, counts } = scanOf(answers);
  const scan = sheepEvent === 'flock_scan';
  return [
    ['Ewes', group.trim() + part],
    ['What', titleOf(SHEEP_EVENTS, sheepEvent)],
    ['Rams', rams && (ramsOf(answers) || 'Not given')],
    ['Scanned', scan && `${ewes} ewes · ${lambs} lambs`],
    ['Empty', scan && counts.empty],
    ['Date', date],
    ['Lambing from', rams && isDay(date) && addDays(date, GESTATION.sheep)],
  ];
}

const SCAN_TITLES = { in_calf: 'Scanned in calf', empty: 'Scanned empty' };

const titleOf = (events: readonly { key: string; title: string }[], event: string) =>
  events.find(({ key }) => key === event)?.title ?? event;
