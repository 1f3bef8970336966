import { wholePence } from '@/lib/base/money';
import { sumsOf } from '@/lib/staff/months';
import { dueMachineJobs } from '@/lib/store/health/machines';
import { dueBills } from '@/lib/store/money/bills';
import { listShifts } from '@/lib/store/staff/shifts';
import { getPayday } from '@/lib/store/staff/workers';
import { at9am, remind, type Circumstances, type ReminderItem } from './reminderTimes';

/** Bills and services are looked at this many days ahead; one put off is dropped once it is no longer among them. */
export const DUE_DAYS = 30;

const pounds = (amount: number) => `£${amount.toFixed(2)}`;

export async function bills({ now }: Circumstances): Promise<ReminderItem[]> {
  return (await dueBills(DUE_DAYS)).flatMap(({ id, payee, amount, dueDate }) =>
    remind(at9am(dueDate, 3, now), {
      title: 'Bill due',
      body: `${payee}${amount == null ? '' : ` — ${pounds(amount)}`} due ${dueDate}.`,
      category: 'bill',
      data: { screen: `/ledger?kind=bills&bill=${id}&show=due`, billId: id },
    }),
  );
}

/** The day before pay day, with what has been earned in that month. */
export async function wages({ now }: Circumstances): Promise<ReminderItem[]> {
  const payday = await getPayday();
  const when = payday ? [0, 1].map((months) => dayBefore(payday, months, now)).find((day) => day > now) : undefined;
  if (!when) return [];
  const month = `${when.getFullYear()}-${String(when.getMonth() + 1).padStart(2, '0')}`;
  const shifts = (await listShifts()).filter(({ workedOn }) => workedOn.startsWith(month));
  const total = wholePence(sumsOf(shifts).wages); // as the timesheets have it
  return remind(when, {
    title: 'Wages tomorrow',
    body: total > 0 ? `${pounds(total)} in hours logged this month.` : 'Pay day is tomorrow.',
    category: 'open',
    data: { screen: '/timesheets' },
  });
}

/** Nine in the morning on the day before a month's pay day, which is its last day where the month is too short. */
function dayBefore(payday: number, monthsOn: number, now: Date) {
  const [year, month] = [now.getFullYear(), now.getMonth() + monthsOn];
  const lastDay = new Date(year, month + 1, 0).getDate();
  return new Date(year, month, Math.min(payday, lastDay) - 1, 9);
}

export async function services({ now }: Circumstances): Promise<ReminderItem[]> {
  return (await dueMachineJobs(DUE_DAYS)).flatMap(({ id, machine, job, nextDue }) =>
    remind(at9am(nextDue, 7, now), {
      title: 'Service due',
      body: `${machine} — ${job.toLowerCase()} due ${nextDue}.`,
      category: 'service',
      data: { screen: '/machines', jobId: id },
    }),
  );
}
