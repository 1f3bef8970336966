import { todayHere } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { dayAndYear } from '@/lib/base/when';
import { Told } from '@/lib/device/dialogs';
import { animalsHere, type AnimalRecord } from '@/lib/store/herd/animals';
import type { NewWeight } from '@/lib/store/herd/events';
import { weightTable } from '@/lib/store/herd/weighings';
import { keptWeights } from '@/lib/weighing/session/keptWeights';
import { dayOnRecord, isSameWeight, recordsFor } from './onRecord';
import { parseSession } from './sessionFile';

/** What a weigh head's session would bring in. */
type Import = {
  /** Those to add: of an animal that was weighed on that day already there are none. */
  weights: NewWeight[];
  onRecord: number;
  /** Tags of those that weigh something else on record. */
  others: string[];
  /** Tags that aren't on the farm. */
  strangers: string[];
  /** Lines without a day that can be right, and the one that they get. */
  undated: number;
  undatedDay: string | null;
  /** A day that may have been written with the month first, and how it was read. */
  unsure: { written: string; day: string } | null;
  /** Lines without a tag or a weight. */
  skipped: number;
};

/** Compares a session with the animals on the farm and their weighings; null where no line of it reads. */
export async function readSession(text: string): Promise<Import | null> {
  if ((await keptWeights())?.weighed.length)
    throw new Told(
      "Your weigh session isn't saved yet",
      'Open Weight under Record, then save it or press Stop. The file then adds only what it missed.',
    );
  const [animals, weighed] = await Promise.all([animalsHere(), weightTable('on_farm')]);
  const today = todayHere();
  const { rows, skipped, unsure } = parseSession(text, animals, today);
  if (!rows.length) return null;
  const before = new Map(weighed.map(({ animal, weighings }) => [animal.id, weighings]));
  const lines = rows.flatMap(({ animal, date, kg }) =>
    animal ? { animalId: animal.id, tag: animal.tag, date: canBe(date, animal) ? date : null, kg } : [],
  );
  const undated = lines.filter(({ date }) => !date);
  const undatedDay = dayOnRecord(undated, before);
  const found = lines.map((line) => ({ ...line, date: line.date ?? undatedDay ?? today }));

  const onRecord = recordsFor(found, before);
  const [weights, others]: [NewWeight[], string[]] = [[], []];
  const seen = new Set<string>();
  for (const { animalId, tag, date, kg } of found) {
    const then = onRecord({ animalId, date, kg });
    const key = `${animalId} ${date} ${kg}`;
    if (then.length) {
      if (!then.some((weighing) => isSameWeight(weighing.kg, kg))) others.push(tag ?? '');
    } else if (!seen.has(key)) weights.push({ animalId, date, kg });
    seen.add(key);
  }
  return {
    weights,
    onRecord: found.length - weights.length - others.length,
    others,
    strangers: rows.flatMap(({ animal, tag }) => (animal ? [] : tag)),
    undated: undated.length,
    undatedDay,
    unsure: lines.some(({ date }) => date === unsure?.day) ? unsure : null,
    skipped,
  };
}

/** A weigh head's clock may have begun anew in 2000, before the animal was born. */
const canBe = (date: string | null, { dob }: AnimalRecord) => !!date && date >= (dob ?? '');

/** What the farmer is asked before they are added. */
export function sessionWords({ weights, onRecord, others, strangers, undated, undatedDay, unsure, skipped }: Import) {
  const some = (tags: readonly string[]) => `(${tags.slice(0, 3).join(', ')}${tags.length > 3 ? '…' : ''}) — left out.`;
  return {
    title: `${fmtCount(weights.length, 'weight')} to add`,
    message: [
      `${weights.length + onRecord + others.length} match animals on your farm.`,
      onRecord && `${onRecord} ${onRecord === 1 ? 'is' : 'are'} on record already — left out.`,
      others.length &&
        `${others.length} ${others.length === 1 ? 'has' : 'have'} another weight on record for that day ${some(others)}`,
      strangers.length && `${strangers.length} aren't on your farm ${some(strangers)}`,
      skipped && `${fmtCount(skipped, 'line')} had no tag or weight.`,
      undated &&
        `${fmtCount(undated, 'line')} without a usable day — put down as ${undatedDay ? dayAndYear(undatedDay) : 'today'}.`,
      unsure && unsure.day !== todayHere() && `${unsure.written} is read as ${dayAndYear(unsure.day)}.`,
    ]
      .filter(Boolean)
      .join('\n'),
  };
}
