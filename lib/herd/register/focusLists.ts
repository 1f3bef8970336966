import { addDays, todayIso } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { moveUp } from '@/lib/herd/moveUp';
import { boughtInToConfirm } from '@/lib/store/health/assurance';
import { isFlockDose } from '@/lib/store/health/treatments';
import { lastOfEach, withdrawalsFrom, withdrawalsHere } from '@/lib/store/health/withdrawals';
import { bullDeadlines, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import {
  aboutToMove,
  calvesToWean,
  cattleNeedingType,
  heifersAwaitingDecision,
  recentGroupMoves,
  steersAwaitingDecision,
  youngstockToStore,
} from '@/lib/store/herd/groups';

type FocusList = { label: string; load: () => Promise<(string | null)[]> };

const ids = async (animals: Promise<{ id: string }[]>) => (await animals).map(({ id }) => id);
const animalIds = async (rows: Promise<{ animalId: string | null }[]>) => (await rows).map(({ animalId }) => animalId);

/** The notice of a move comes by the clock, and may be tapped before the move is made. */
const movedThisWeek = async () => {
  moveUp().catch(() => {});
  return [...(await aboutToMove()), ...(await recentGroupMoves(7))];
};

/** The sheep have a list of their own, with those that are counted by head. */
const cattleInWithdrawal = async () => (await withdrawalsHere()).filter(({ species }) => species !== 'sheep');

/** The notice that they are clear comes once no list of those in withdrawal has them any more. */
const clearedThisWeek = async () =>
  lastOfEach(await withdrawalsFrom(addDays(todayIso(), -7))).filter(
    (one) => !isFlockDose(one) && one.lastEnd < todayIso(),
  );

/** Animals that want a decision or a record, by the name under which Home and the reminders open them. */
export const FOCUS_LISTS = {
  needsType: { label: 'Cattle to mark — bull, steer, cow or heifer', load: () => ids(cattleNeedingType()) },
  assured: { label: 'Bought in — from farm-assured farms?', load: () => ids(boughtInToConfirm()) },
  decide: { label: 'Heifers old enough to finish', load: () => ids(heifersAwaitingDecision()) },
  finish: {
    label: 'Steers old enough to finish — move the ones going',
    load: () => ids(steersAwaitingDecision()),
  },
  wean: { label: 'Calves old enough to wean — move the ones weaned', load: () => ids(calvesToWean()) },
  store: { label: 'Youngstock old enough for stores — move the ones ready', load: () => ids(youngstockToStore()) },
  thirty: { label: 'Cattle at 30 months', load: () => animalIds(thirtyMonthDeadlines()) },
  bulls: { label: 'Bulls at 16 months', load: () => animalIds(bullDeadlines()) },
  passports: {
    get label() {
      const { livestock, features } = pack();
      return `Births to tell ${livestock.cattleRegister}${features.passports ? ', for passports' : ''}`;
    },
    load: () => animalIds(passportDeadlines()),
  },
  moved: { label: 'Moved up a group on age this week', load: () => animalIds(movedThisWeek()) },
  withdrawal: { label: 'In withdrawal — not for slaughter', load: () => animalIds(cattleInWithdrawal()) },
  cleared: { label: 'Out of meat withdrawal this week', load: () => animalIds(clearedThisWeek()) },
} satisfies Record<string, FocusList>;

export type FocusKey = keyof typeof FOCUS_LISTS;

export const isFocusKey = (key?: string): key is FocusKey => !!key && Object.hasOwn(FOCUS_LISTS, key);

/** The ids of a focus list's animals; null without a list. */
export const focusIds = async (focus: FocusKey | ''): Promise<ReadonlySet<string> | null> =>
  focus ? new Set((await FOCUS_LISTS[focus].load()).filter((id) => id !== null)) : null;
