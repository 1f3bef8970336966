import { select, write, type Db } from '@/lib/store/db';
import { dueMachineJobs } from '@/lib/store/health/machines';
import { meta, setMeta } from '@/lib/store/meta';
import { dueBills } from '@/lib/store/money/bills';
import type { ReminderItem } from './reminderTimes';
import { DUE_DAYS } from './yardReminders';

/** A reminder that the farmer put off until `at`. */
export type SnoozedReminder = {
  title: string;
  body: string;
  data: Record<string, unknown>;
  categoryId?: string;
  at: string;
};

/** The reminders put off whose time is still to come. */
export const listSnoozes = async (open?: Db) =>
  ((await meta('snoozed_reminders', open)) as SnoozedReminder[]).filter(({ at }) => Date.parse(at) > Date.now());

/** Keeps a reminder for later, in place of the same one put off before. It counts from the next rebuild on. */
export const addSnooze = (snooze: SnoozedReminder, open?: Db) =>
  write(async (db) => {
    const others = (await listSnoozes(db)).filter(({ title, body }) => title !== snooze.title || body !== snooze.body);
    await setMeta('snoozed_reminders', [...others, snooze], db);
  }, open);

/** What was put off and hasn't been dealt with since. */
export async function snoozed(): Promise<ReminderItem[]> {
  const kept = await listSnoozes();
  if (!kept.length) return [];
  const isOpen = await stillOpen(kept);
  return kept
    .filter(isOpen)
    .map(({ title, body, categoryId, data, at }) => ({ title, body, category: categoryId, data, when: new Date(at) }));
}

type Standing = { id: string; groupName: string | null; status: string };

async function stillOpen(snoozes: readonly SnoozedReminder[]) {
  const ids = snoozes.flatMap(({ data }) => (Array.isArray(data.animalIds) ? data.animalIds : []));
  const [bills, services, animals] = await Promise.all([
    dueBills(DUE_DAYS),
    dueMachineJobs(DUE_DAYS),
    select<Standing>(
      undefined,
      'SELECT id, groupName, status FROM animals WHERE id IN (SELECT value FROM json_each(?))',
      JSON.stringify(ids),
    ),
  ]);
  const isSettled = (animalId: unknown, to: unknown) => {
    const animal = animals.find(({ id }) => id === animalId);
    return animal?.status !== 'on_farm' || ['Breeding', 'Finishers', to].includes(animal.groupName);
  };
  return ({ data: { billId, jobId, animalIds, to } }: SnoozedReminder) => {
    if (billId) return bills.some(({ id }) => id === billId);
    if (jobId) return services.some(({ id }) => id === jobId);
    return !Array.isArray(animalIds) || !animalIds.every((id) => isSettled(id, to));
  };
}
