import { daysBetween } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { select } from '@/lib/store/db';
import type { AnimalRecord, AnimalStatus } from '@/lib/store/herd/animals';
import { weightEvents, type AnimalEvent, type WeightGain } from '@/lib/store/herd/events';

/** Weighings are events whose text holds the weight. Here they become weights, gains and daily live-weight gains. */
export type Weighing = {
  date: string;
  kg: number;
  /** Since the weighing before; null for the first. */
  days: number | null;
  gain: number | null;
  /** Kilograms a day; null also for a second weighing on one day. */
  dlwg: number | null;
};

export type WeightRow = {
  animal: AnimalRecord;
  /** Oldest first. */
  weighings: Weighing[];
  latest: Weighing;
  lastDlwg: number | null;
  /** From the first day of weighing to the latest. */
  overallDlwg: number | null;
};

type WeightEvent = Pick<AnimalEvent, 'happenedAt' | 'details'>;

const kgOf = (details: string | null) => parseFloat(/([\d.]+)\s*kg/i.exec(details ?? '')?.[1] ?? '');

/** One animal's weighings, from its weight events in any order. */
export const weighingsOf = (events: readonly WeightEvent[]): Weighing[] =>
  events
    .map(({ happenedAt, details }) => ({ date: happenedAt.slice(0, 10), kg: kgOf(details) }))
    .filter(({ kg }) => kg > 0)
    .sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0))
    .map((weighing, i, all) => {
      const before = all[i - 1];
      if (!before) return { ...weighing, days: null, gain: null, dlwg: null };
      const days = daysBetween(before.date, weighing.date);
      const gain = Math.round((weighing.kg - before.kg) * 10) / 10;
      return { ...weighing, days, gain, dlwg: days > 0 ? gain / days : null };
    });

/** The gain since the first day of weighing, of which the last weight counts: it may put right the one before. */
function overallGain(weighings: readonly Weighing[]): WeightGain | null {
  const first = weighings.findLast(({ date }) => date === weighings[0]!.date);
  const latest = weighings.at(-1);
  if (!first || !latest) return null;
  const days = daysBetween(first.date, latest.date);
  return days > 0 ? { dlwg: (latest.kg - first.kg) / days, latest: latest.kg, days } : null;
}

function rowOf(animal: AnimalRecord, weighings: Weighing[]): WeightRow[] {
  const latest = weighings.at(-1);
  if (!latest) return [];
  const overallDlwg = overallGain(weighings)?.dlwg ?? null;
  return [{ animal, weighings, latest, lastDlwg: latest.dlwg, overallDlwg }];
}

/** Every animal that was ever weighed; only those with a status where one is given. */
export async function weightTable(status?: AnimalStatus): Promise<WeightRow[]> {
  const where = status ? 'WHERE status = ?' : '';
  const values = status ? [status] : [];
  const [animals, events] = await Promise.all([
    select<AnimalRecord>(undefined, `SELECT * FROM animals ${where}`, ...values),
    select<WeightEvent & { animalId: string }>(
      undefined,
      `SELECT animalId, happenedAt, details FROM events
       WHERE type = 'weight' AND animalId IN (SELECT id FROM animals ${where}) ORDER BY happenedAt, createdAt, rowid`,
      ...values,
    ),
  ]);
  const byAnimal = groupBy(events, ({ animalId }) => animalId);
  return animals.flatMap((animal) => rowOf(animal, weighingsOf(byAnimal.get(animal.id) ?? [])));
}

export const lastWeighing = async (animalId: string) => weighingsOf(await weightEvents(animalId)).at(-1) ?? null;

export const gainOf = async (animalId: string) => overallGain(weighingsOf(await weightEvents(animalId)));

/** 1.25 kg/day, and no minus sign on what rounds to nothing. */
export const fmtDlwg = (value?: number | null) =>
  value == null ? '—' : `${value.toFixed(2).replace('-0.00', '0.00')} kg/day`;
