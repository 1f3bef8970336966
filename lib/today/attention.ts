import { fillFromBcmsLive } from '@/lib/herd/filing/ctws';
import { moveUp } from '@/lib/herd/moveUp';
import { mailStatus } from '@/lib/link/papers/forwarding';
import { unreadSupportCount } from '@/lib/link/support/support';
import { scanMailboxes } from '@/lib/money/mail/mailbox';
import { arrival, type Arrival } from '@/lib/store/arrival';
import { boughtInToConfirm, getFarmAssured } from '@/lib/store/health/assurance';
import { dueMachineJobs } from '@/lib/store/health/machines';
import { redosesDue } from '@/lib/store/health/redoses';
import { milkWithdrawals, withdrawalsHere } from '@/lib/store/health/withdrawals';
import { bullDeadlines, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import {
  calvesToWean,
  cattleNeedingType,
  heifersAwaitingDecision,
  recentGroupMoves,
  steersAwaitingDecision,
  youngstockToStore,
} from '@/lib/store/herd/groups';
import { getFilingManagedByUs, herdCheckStatus, passportsToMention, reportsDue } from '@/lib/store/herd/reports';
import { meta } from '@/lib/store/meta';
import { billsToCheck, dueBills } from '@/lib/store/money/bills';
import { followHerdList } from './herdList';
import { announceGroupMoves } from './reminders';
import { NOTHING_DUE, type Due } from './rows';

/** What a screen holds of all that is due. */
export type Attention = Due & {
  /** The farm's records have been looked through once. */
  loaded: boolean;
  /** Some of them couldn't be read the last time: that no row speaks of a thing doesn't mean that all is well. */
  incomplete: boolean;
  /** The farm's first records are still to come, which means the same. */
  coming: Arrival | null;
};

export const UNREAD: Attention = { ...NOTHING_DUE, loaded: false, incomplete: false, coming: null };

type Keep = (news: Partial<Attention>) => void;

/**
 * What a visit to the screen begins with: it asks the service host, whose answers are handed over as they come, and
 * moves up the cattle that are old enough, for which no screen waits. `readOnly` leaves out what changes the herd by
 * itself, but for BCMS's morning list.
 */
export async function beginVisit(keep: Keep, readOnly = false) {
  const answered = askHost(keep);
  if (readOnly) return;
  fillFromBcmsLive().catch(ignore);
  await answered; // and so told its day
  const moves = await moveUp().catch(() => []);
  if (moves.length) announceGroupMoves(moves).catch(ignore);
}

/** Hands over what the phone's records say is due; false where some of them couldn't be read. */
export async function readDue(keep: Keep) {
  unreadSupportCount().catch(ignore);
  const [coming, ...read] = await Promise.allSettled([arrival(), ...LISTS.map((list) => list())]);
  const incomplete = read.some(({ status }) => status === 'rejected');
  const lists = read.map((list) => (list.status === 'fulfilled' ? list.value : {}));
  keep({
    ...Object.assign({}, ...lists),
    loaded: true,
    incomplete,
    coming: coming.status === 'fulfilled' ? coming.value : null,
  });
  return !incomplete;
}

/** Without signal what was known stays. */
const ignore = () => {};

/** Settles as soon as one question was answered, or couldn't be. */
function askHost(keep: Keep) {
  scanMailboxes()
    .then(({ links = [] }) => keep({ reconnect: links.find(({ status }) => status === 'reconnect') ?? null }))
    .catch(ignore);
  followHerdList()
    .then((mismatch) => mismatch !== undefined && keep({ mismatch }))
    .catch(ignore);
  return mailStatus()
    .then(({ notices }) => keep({ forwardingWaits: notices.length > 0 }))
    .catch(ignore);
}

/** The record lists. Where one of a group can't be read, the whole group stays as it was. */
const LISTS: (() => Promise<Partial<Due>>)[] = [
  async () => ({ billsToCheck: (await billsToCheck()).length }),
  async () => ({ redoses: await redosesDue(7) }),
  async () => ({ passportsBack: await passportsToMention() }),
  async () => ({ milk: await milkWithdrawals() }),
  async () => {
    const [isAssured, cattle] = await Promise.all([getFarmAssured(), boughtInToConfirm()]);
    return { boughtIn: isAssured ? cattle.length : 0 };
  },
  async () => {
    const [steers, calves, youngstock] = await Promise.all([
      steersAwaitingDecision(),
      calvesToWean(),
      youngstockToStore(),
    ]);
    return { steers, calves, youngstock };
  },
  async () => {
    const [passports, withdrawals, thirtyMonths, bills, machines, moves, heifers, bulls, needType, reports] =
      await Promise.all([
        passportDeadlines(),
        withdrawalsHere(),
        thirtyMonthDeadlines(),
        dueBills(7),
        dueMachineJobs(14),
        recentGroupMoves(7),
        heifersAwaitingDecision(),
        bullDeadlines(),
        cattleNeedingType(),
        reportsDue(),
      ]);
    const [herdCheck, isAgent] = await Promise.all([herdCheckStatus(), getFilingManagedByUs()]);
    return {
      passports,
      withdrawals,
      thirtyMonths,
      bills,
      machines,
      moves,
      heifers,
      bulls,
      needType,
      reports,
      herdCheck,
      isAgent,
    };
  },
  // The lists above take a setting that can't be read for one that isn't set: this tells the two apart.
  async () => {
    await meta('farmAssured');
    return {};
  },
];
