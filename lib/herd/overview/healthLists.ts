import { fmtCount } from '@/lib/base/format';
import { pack } from '@/lib/base/regions';
import { pastDay, when } from '@/lib/base/when';
import { retestFrom, type TbStatus, type TbTest } from '@/lib/store/health/tb';
import { isFlockDose } from '@/lib/store/health/treatments';
import { clearFrom, headIn, mayBeOutlasted, type MeatWithdrawal } from '@/lib/store/health/withdrawals';
import type { Herd } from '@/lib/store/herd/kinds';
import { URGENT_DAYS, type HerdHealth } from './health';

/** The health lists of a herd as they read on screen. */

export const HEALTH_TITLES = {
  tb: 'TB test',
  milk: 'Milk out of the tank',
  withdrawal: 'In withdrawal',
  thirty: '16 / 30 / 36-month checks',
  finishing: 'Animals to move age groups',
} as const;
export type HealthKey = keyof typeof HEALTH_TITLES;

export const isHealthKey = (key?: string): key is HealthKey => !!key && Object.hasOwn(HEALTH_TITLES, key);

type HealthRow = {
  id: string;
  /** Null for a dose that a whole group had. */
  animalId: string | null;
  tag: string;
  text: string;
  urgent: boolean;
};

type HealthIcon = 'vial' | 'milk' | 'bottle' | 'syringe' | 'clock' | 'pen' | 'tick';

type HealthList = {
  about?: string;
  rows: HealthRow[];
  /** Where there are no rows. */
  empty: { icon: HealthIcon; words?: string };
  record?: { title: string; route: '/new/tb-test' | '/new/treatment' };
  /** What the list goes by, the newest first: each may have been recorded by mistake. */
  tbTests?: readonly TbTest[];
};

type Row = Omit<HealthRow, 'id'>;
/** An animal can stand in a list more than once. */
const numbered = (rows: Row[]): HealthRow[] => rows.map((row, i) => ({ ...row, id: `${row.animalId}-${i}` }));

export function healthList(key: HealthKey, herd: Herd, health: HerdHealth): HealthList {
  switch (key) {
    case 'tb':
      return tbList(health.tb);
    case 'milk':
      return {
        about: 'Cows whose milk has to stay out of the tank until the withdrawal is up.',
        rows: numbered(
          health.milk.map(({ animalId, animalTag, product, daysLeft, milkEnd }) => ({
            animalId,
            tag: animalTag,
            text: `${product} · back in ${when(daysLeft, milkEnd)}`,
            urgent: true,
          })),
        ),
        empty: { icon: 'bottle', words: 'Every cow can go in the tank.' },
      };
    case 'withdrawal':
      return withdrawalList(herd, health);
    case 'thirty':
      return {
        about:
          'Bulls by 16 months. Every beef animal by 30 months — a small penalty after — and by 36, where the penalty is big. Breeding stock isn’t on here. Sell or book them before the day.',
        rows: numbered(
          health.checks.map(({ animalId, tag, months, daysLeft, dueDate }) => ({
            animalId,
            tag,
            text: `${months} months · ${daysLeft < 0 ? `passed ${pastDay(dueDate)}` : when(daysLeft, dueDate)}`,
            urgent: daysLeft <= URGENT_DAYS,
          })),
        ),
        empty: { icon: 'clock', words: 'Nobody reaches 16, 30 or 36 months in the next 60 days.' },
      };
    case 'finishing':
      return {
        about:
          'Cattle that move up an age group in the next 30 days — calves to youngstock, to stores, to finishers. Tavrel moves them on the day unless you’ve asked to be asked.',
        rows: numbered(
          health.moves.map(({ animalId, tag, to, daysLeft, dueDate }) => ({
            animalId,
            tag,
            text: `${to} · ${when(daysLeft, dueDate)}`,
            urgent: false,
          })),
        ),
        empty: { icon: 'pen', words: 'Nobody moves up in the next 30 days.' },
      };
  }
}

function tbList(tb: TbStatus | null): HealthList {
  if (!tb) return { rows: [], empty: { icon: 'tick' } };
  return {
    about: tbSentence(tb),
    rows: numbered(
      tb.runningOut.map(({ animalId, tag, daysLeft, dueDate }) => ({
        animalId,
        tag,
        text: `clear until ${when(daysLeft, dueDate)}`,
        urgent: true,
      })),
    ),
    empty: {
      icon: 'vial',
      words: tb.heldBy && !tb.covered ? 'Nobody is covered now.' : 'Nobody runs out of cover in the next fortnight.',
    },
    record: { title: 'Record a TB test', route: '/new/tb-test' },
    tbTests: tb.tests,
  };
}

type TbCounts = Pick<TbStatus, 'covered' | 'uncovered' | 'last' | 'held' | 'heldBy'>;

export function tbSentence({ covered, uncovered, last, held, heldBy }: TbCounts) {
  const total = covered + uncovered;
  if (heldBy) return heldSentence(heldBy, covered, held, uncovered - held);
  const words = !total
    ? 'No cattle over six weeks old, so nothing needs a test yet.'
    : !uncovered
      ? `All ${total} over six weeks have a clear test inside 60 days and can move off.`
      : !covered
        ? `None of the ${total} over six weeks has a clear test inside 60 days, so none can move off the holding.`
        : `${covered} can move off. ${uncovered} can't — no clear test inside 60 days.`;
  return last ? `${words} Last test ${pastDay(last.testedOn)}.` : words;
}

function heldSentence(heldBy: TbTest, covered: number, held: number, untested: number) {
  if (heldBy.result === 'reactors' || retestFrom(heldBy)) return whyAllStay(heldBy);
  const others = untested ? ` for ${held}, and ${untested} have no clear test inside 60 days` : '';
  const can = covered ? `${covered} can move off. ` : '';
  return `${can}${held + untested} can't${can ? '' : ' move off'} — their last TB test was inconclusive${others}.`;
}

/** Says of a test that keeps the whole herd here until when it does. */
export function whyAllStay(test: TbTest) {
  const retest = retestFrom(test);
  const which = `the TB test of ${pastDay(test.testedOn)}`;
  return retest
    ? `No cattle can move off until a test from ${pastDay(retest)} on is clear: ${which} was inconclusive.`
    : `Reactors in ${which}: no cattle can move off without a licence from ${pack().livestock.tbOffice}, to slaughter either, until the whole herd tests clear.`;
}

/** "The whole herd · all clear" */
export const tbTestLine = ({ kind, named, result }: TbTest) =>
  `${kind === 'herd' ? 'The whole herd' : fmtCount(named.size, 'animal')} · ${result === 'clear' ? 'all clear' : result}`;

/** What an animal had, and the day on which it may go for slaughter again; none while another may run for longer. */
export function withdrawalLine(one: MeatWithdrawal) {
  const { product, daysLeft, withdrawalEnd } = one;
  return mayBeOutlasted(one)
    ? `${product} · until ${when(daysLeft, withdrawalEnd)}`
    : `${product} · clear ${when(daysLeft + 1, clearFrom(withdrawalEnd))}`;
}

const withdrawalList = (herd: Herd, { withdrawals }: HerdHealth): HealthList => ({
  about: `${herd === 'sheep' ? 'Sheep' : 'Cattle'} that can’t go for slaughter until the withdrawal is up.`,
  rows: numbered(
    withdrawals.map((one) => {
      const { animalId, animalTag, headCount } = one;
      const group = isFlockDose(one);
      return {
        animalId: group ? null : animalId,
        tag: group && headCount ? `${headCount} sheep` : animalTag,
        text: withdrawalLine(one),
        urgent: false,
      };
    }),
  ),
  empty: { icon: 'syringe', words: 'Nothing in withdrawal.' },
  record: { title: 'Record a treatment', route: '/new/treatment' },
});

type HealthTile = { key: HealthKey; icon: HealthIcon; sub: string; value: string; urgent?: boolean };

/** The lists that a herd's health overview offers. */
export function healthTiles(herd: Herd, { withdrawals, checks, moves, tb, milk }: HerdHealth): HealthTile[] {
  const withdrawal: HealthTile = {
    key: 'withdrawal',
    icon: 'syringe',
    sub: 'Can’t go for slaughter yet',
    value: String(headIn(withdrawals)),
  };
  if (herd === 'sheep') return [withdrawal];
  if (herd === 'dairy') {
    const sub = 'Until the withdrawal is up';
    return [{ key: 'milk', icon: 'milk', sub, value: String(milk.length), urgent: milk.length > 0 }, withdrawal];
  }
  return [
    ...(tb ? [tbTile(tb)] : []),
    withdrawal,
    {
      key: 'thirty',
      icon: 'clock',
      sub: 'Bulls 16 · all beef 30 and 36 · next 60 days',
      value: String(checks.length),
      urgent: checks.some(({ daysLeft }) => daysLeft <= URGENT_DAYS),
    },
    { key: 'finishing', icon: 'pen', sub: 'Moving up in the next 30 days', value: String(moves.length) },
  ];
}

const tbTile = (tb: TbStatus): HealthTile => ({
  key: 'tb',
  icon: 'vial',
  sub: tb.last ? `Last test ${pastDay(tb.last.testedOn)}` : 'No test recorded yet',
  value: tbWords(tb),
  urgent: tb.uncovered > 0 || tb.runningOut.length > 0,
});

function tbWords({ covered, uncovered, runningOut }: TbStatus) {
  if (!covered && !uncovered) return 'Too young';
  if (uncovered) return `${uncovered} can’t move`;
  return runningOut.length ? `${runningOut.length} running out` : 'All clear';
}
