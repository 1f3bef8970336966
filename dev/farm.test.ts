import { expect, test } from 'vitest';
import { todayIso } from '@/lib/base/days';
import { dueMachineJobs } from '@/lib/store/health/machines';
import { redosesDue } from '@/lib/store/health/redoses';
import { activeWithdrawals, milkWithdrawals } from '@/lib/store/health/withdrawals';
import { herdBreeding, sireBreedFor } from '@/lib/store/herd/breeding';
import { bullDeadlines, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import { passportsToReturn, reportsDue } from '@/lib/store/herd/reports';
import { billsToCheck, dueBills } from '@/lib/store/money/bills';
import { shiftsToApprove } from '@/lib/store/staff/shifts';
import { fillFarm, makeFarm } from './farm';
import { freshFarm } from './freshFarm';

freshFarm();

test.each([20, 60])('a farm of %i cattle has something of every kind to do today', async (cattle) => {
  const options = { today: todayIso(), cattle };
  expect(await fillFarm(options)).toEqual(makeFarm(options));
  const lists = {
    passportDeadlines,
    bullDeadlines,
    thirtyMonthDeadlines,
    reportsDue,
    passportsToReturn,
    activeWithdrawals,
    milkWithdrawals,
    redosesDue,
    dueBills,
    billsToCheck,
    dueMachineJobs,
    shiftsToApprove,
  };
  for (const [name, list] of Object.entries(lists)) expect((await list()).length, name).toBeGreaterThan(0);
  const inCalf = (await herdBreeding()).filter(({ state }) => state === 'in_calf');
  const sires = inCalf.map(({ animal }) => sireBreedFor(animal.tag, options.today));
  expect(await Promise.all(sires)).toEqual(inCalf.map(() => expect.any(String)));
  expect(inCalf.length).toBeGreaterThan(0);
});
