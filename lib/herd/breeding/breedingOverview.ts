/*
 * Turns the breeding state of cows and tupping groups into words ready to show. readBreeding loads
 * the herd, narrows it to a scope, and passes the same cows on to the figures and to the work
 * lists. Each work list has its own writer in LISTS, which makes one line from a cow's status and
 * the day it is read. The flock summaries are returned as they are, and flockLines words them one
 * group at a time.
 */
import { addDays, daysBetween, todayIso } from '@/lib/base/days';
import { pastDay, shortDay } from '@/lib/base/when';
import { breedName } from '@/lib/herd/breeds';
import { herdBreeding } from '@/lib/store/herd/breeding';
import {
  breedingLists,
  breedingPerformance,
  DRY_PERIOD_DAYS,
  type BreedingFigures,
  type BreedingWorkLists,
  type CowStatus,
} from '@/lib/store/herd/cowStatus';
import { flockBreeding, scanTotals, type FlockBreedingSummary } from '@/lib/store/herd/flockBreeding';
import { isDairyBreed, type Herd } from '@/lib/store/herd/kinds';
import { getDairy } from '@/lib/store/money/dairy';

/** What the breeding records ask of the farmer, and how the herd and the flock do: the lists, the figures, their words. */

/** One herd, or the whole farm. */
type Scope = Herd | 'farm';

export async function readBreeding(scope: Scope) {
  const [all, dairy, flocks] = await Promise.all([herdBreeding(), getDairy(), flockBreeding()]);
  // A cow whose breed is not a dairy breed counts as beef, so between them the two herds hold
  // every cow once. The scope does not touch the flocks.
  const isOurs = ({ animal }: CowStatus) => scope === 'farm' || isDairyBreed(animal.breed) === (scope === 'dairy');
  const cows = all.filter(isOurs);
  return {
    cows: cows.length,
    figures: figureTiles(breedingPerformance(cows)),
    lists: workLists(breedingLists(cows, dairy && scope !== 'beef')),
    flocks,
  };
}

/** None before anything was recorded. */
function figureTiles(figures: BreedingFigures) {
  const { inCalf, empty, awaitingScan, notServed, calved12m, inCalfRate, hundredDay } = figures;
  // A percentage of null shows as a dash, which keeps "nothing to reckon from" apart from a real
  // 0%. Cows not served since calving are left out of this sum, so they alone do not bring up the
  // tiles.
  if (!(inCalf + empty + awaitingScan + calved12m)) return [];
  const share = (percent: number | null) => (percent === null ? '–' : `${percent}%`);
  return [
    ['In calf', inCalf],
    ['Empty', empty],
    ['Waiting to scan', awaitingScan],
    ['Not served since calving', notServed],
    ['Calved, last 12 months', calved12m],
    ['In calf of those scanned', share(inCalfRate)],
    ['In calf by 100 days', share(hundredDay)],
  ] as const;
}

type Line = { text: string; urgent?: boolean };
export type CowRow = Line & { id: string; tag: string };
type Writer = (cow: CowStatus, today: string) => Line;

/**
 * The order here is the order in which the lists appear. A writer may use "!" on a date because
 * its list is meant to hold just cows that have that date; a change to what breedingLists puts in
 * a list has to keep to that.
 */
const LISTS: readonly (readonly [key: keyof BreedingWorkLists, title: string, line: Writer])[] = [
  [
    'due',
    'Due to calve',
    ({ due, dueSure, ...cow }, today) => {
      // Counts forward from today, so a day that has passed is negative: due 2 Oct, read on 5 Oct,
      // gives -3. Overdue cows therefore stay urgent under the same test as those due within 14
      // days.
      const left = daysBetween(today, due!);
      const sure = dueSure ? '' : ' (from service)';
      return { text: `Due ${shortDay(due!)}, ${dueWords(left)}${sure}${sireWords(cow)}`, urgent: left <= 14 };
    },
  ],
  [
    'dryOff',
    'To dry off',
    ({ due }) => {
      const dryOff = shortDay(addDays(due!, -DRY_PERIOD_DAYS));
      return { text: `Due ${shortDay(due!)} · dry off by ${dryOff}`, urgent: true };
    },
  ],
  [
    'toScan',
    'Served, not scanned',
    ({ servedOn, ...cow }, today) => ({ text: `Served ${ago(servedOn!, today)}${sireWords(cow)}` }),
  ],
  [
    'noServe',
    'No heat or serve since calving',
    ({ lastCalved }, today) => ({
      text: `Calved ${ago(lastCalved!, today)}`,
      urgent: daysBetween(lastCalved!, today) >= 60,
    }),
  ],
  [
    'heats',
    'Seen bulling, not served',
    ({ lastHeat }, today) => ({
      text: `Bulling ${pastDay(lastHeat!, today)} · next heat about ${shortDay(addDays(lastHeat!, HEAT_CYCLE_DAYS))}`,
    }),
  ],
  [
    'empty',
    'Empty',
    ({ state, scannedOn, lastHeat }, today) => ({
      text:
        state === 'empty'
          ? `Scanned empty ${pastDay(scannedOn!, today)}`
          : `Bulling again ${pastDay(lastHeat!, today)}`,
    }),
  ],
];

/**
 * Declared below LISTS, which works because the writers read it when they are called, after the
 * whole module has loaded. Calling one while the module loads would throw. A heat on 20 Sep gives
 * 11 Oct as the next.
 */
const HEAT_CYCLE_DAYS = 21;

/** The lists that have a cow in them, with what each says of her. */
export const workLists = (lists: BreedingWorkLists, today = todayIso()) =>
  LISTS.filter(([key]) => lists[key].length).map(([key, title, line]) => ({
    key,
    title: `${title} · ${lists[key].length}`,
    rows: lists[key].map((cow): CowRow => ({
      id: cow.animal.id,
      tag: cow.animal.tag || '(no tag)',
      ...line(cow, today),
    })),
  }));

/**
 * The earlier day goes first here, so the count is of days gone by; the writer for "due" passes
 * today first to count days to come.
 */
const ago = (day: string, today: string) => `${pastDay(day, today)}, ${daysBetween(day, today)} days ago`;

/**
 * The first two cases take everything beyond a day either way, which leaves 1, 0 and -1 for the
 * table. Its keys are strings because a number used as a key is turned into one: -1 finds '-1'.
 */
function dueWords(left: number) {
  if (left > 1) return `in ${left} days`;
  if (left < -1) return `${-left} days over`;
  return { '1': 'tomorrow', '0': 'today', '-1': '1 day over' }[left];
}

const METHODS = { ai: 'AI', bull: 'bull' };

/**
 * The sire may be a breed's code or a bull's own name: 'LIM' reads as Limousin, while 'Major'
 * stays as it is. With neither sire nor method the result is empty, so no lone separator is left
 * at the end of the line.
 */
function sireWords({ sire, method }: Pick<CowStatus, 'sire' | 'method'>) {
  const words = [sire && breedName(sire), method && METHODS[method]].filter(Boolean);
  return words.length ? ` · ${words.join(', ')}` : '';
}

/** What is known of a tupping group, a line each. */
export function flockLines(
  { group, head, from, ramsIn, ramsOut, sire, lambingFrom, lambingTo, scan }: FlockBreedingSummary,
  today = todayIso(),
) {
  // A group that took all ewes under their old name has the same word in both fields, and "of the"
  // would then say the name twice; it reads "30 ewes" instead.
  const isPart = from && from !== group;
  const until = ramsOut ? `out ${pastDay(ramsOut, today)}` : 'still in';
  return {
    ewes: head === null ? '' : ` · ${head}${isPart ? ` of the ${from.toLowerCase()}` : ' ewes'}`,
    rams: ramsIn && `Rams in ${pastDay(ramsIn, today)}, ${until}${sire ? ` · ${sire}` : ''}`,
    lambing:
      lambingFrom &&
      lambingTo &&
      `Lambing ${shortDay(lambingFrom)} to ${shortDay(lambingTo)}${ramsOut ? '' : ' (if the rams come out after two cycles)'}`,
    scan: scan && scanLine(scan, today),
  };
}

/**
 * The ewes are added up again from the counts, while lambs and percent are taken from the scan as
 * given. Triplets are dropped at 0, but singles, twins and empty are still named at 0, since their
 * strings are never blank.
 */
function scanLine(scan: NonNullable<FlockBreedingSummary['scan']>, today: string) {
  const { on, lambs, percent, empty, singles, twins, triplets } = scan;
  const { ewes } = scanTotals(scan);
  const rate = percent === null ? '' : ` (${percent}%)`;
  const counts = [`${singles} singles`, `${twins} twins`, triplets && `${triplets} triplets`, `${empty} empty`];
  return `Scanned ${pastDay(on, today)}: ${lambs} lambs from ${ewes} ewes${rate} · ${counts.filter(Boolean).join(', ')}`;
}
