import { farmWithSaves } from '@/dev/saves';
import { redosesDue } from '@/lib/store/health/redoses';
import { tbStatus } from '@/lib/store/health/tb';
import { activeWithdrawals, milkWithdrawals, withdrawalsHere } from '@/lib/store/health/withdrawals';
import { herdCounts } from '@/lib/store/herd/animals';
import { bullDeadlines, currentStandstill, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import {
  cattleNeedingType,
  heifersAwaitingDecision,
  recentGroupMoves,
  upcomingGroupMoves,
} from '@/lib/store/herd/groups';
import { passportsToReturn, reportsDue } from '@/lib/store/herd/reports';
import { listGroups } from '@/lib/store/herd/stockGroups';
import { dueBills } from '@/lib/store/money/bills';
import { onBigFarm } from './bigFarm';
import { quick, type Measured } from './measure';

/** What Home and the Livestock tab read. */
const LISTS: Record<string, () => Promise<unknown>> = {
  passportDeadlines,
  bullDeadlines,
  thirtyMonthDeadlines,
  currentStandstill,
  reportsDue,
  passportsToReturn,
  activeWithdrawals,
  withdrawalsHere,
  milkWithdrawals,
  redosesDue,
  dueBills,
  herdCounts,
  listGroups,
  cattleNeedingType,
  heifersAwaitingDecision,
  upcomingGroupMoves,
  recentGroupMoves,
  tbStatus,
};

/** Every save of the store, and its lists, on the biggest farm; `listBills`, which reads them all, is with the books. */
export const benchStore = () =>
  onBigFarm(farmWithSaves, async ({ listBills: _, ...saves }) => {
    const measured: Measured[] = [];
    for (const [name, work] of Object.entries({ ...saves, ...LISTS })) measured.push(await quick(name, work));
    return measured;
  });
