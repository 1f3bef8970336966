import { todayHere } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { animalsHere } from '@/lib/store/herd/animals';
import type { NewWeight } from '@/lib/store/herd/events';
import { weightTable } from '@/lib/weighing/weighings';
import { parseSession } from './sessionFile';

/** What a weigh head's session would bring in. */
export type Import = {
  /** Those to add: a weighing that is on record already isn't among them. */
  weights: NewWeight[];
  onRecord: number;
  /** Tags that aren't on the farm. */
  strangers: string[];
  /** Lines without a tag or a weight. */
  skipped: number;
};

/** Compares a session with the animals on the farm and their weighings; null where no line of it reads. */
export async function readSession(text: string): Promise<Import | null> {
  const [animals, weighed] = await Promise.all([animalsHere(), weightTable('on_farm')]);
  const { rows, skipped } = parseSession(text, animals);
  if (!rows.length) return null;
  const today = todayHere();
  const seen = new Set(
    weighed.flatMap(({ animal, weighings }) =>
      weighings.map(({ date, kg }) => keyOf({ animalId: animal.id, date, kg })),
    ),
  );
  // A weigh head whose clock runs ahead would hold up every gain until that day.
  const found = rows.flatMap(({ animal, date, kg }) =>
    animal ? { animalId: animal.id, date: date && date <= today ? date : today, kg } : [],
  );
  const weights = found.filter((weight) => !seen.has(keyOf(weight)) && seen.add(keyOf(weight)));
  return {
    weights,
    onRecord: found.length - weights.length,
    strangers: rows.flatMap(({ animal, tag }) => (animal ? [] : tag)),
    skipped,
  };
}

const keyOf = ({ animalId, date, kg }: NewWeight) => `${animalId} ${date} ${kg}`;

/** What the farmer is asked before they are added. */
export function sessionWords({ weights, onRecord, strangers, skipped }: Import) {
  const some = strangers.slice(0, 3).join(', ') + (strangers.length > 3 ? '…' : '');
  return {
    title: `${fmtCount(weights.length, 'weight')} to add`,
    message: [
      `${weights.length + onRecord} match animals on your farm.`,
      onRecord && `${onRecord} ${onRecord === 1 ? 'is' : 'are'} on record already — left out.`,
      strangers.length && `${strangers.length} aren't on your farm (${some}) — left out.`,
      skipped && `${fmtCount(skipped, 'line')} had no tag or weight.`,
    ]
      .filter(Boolean)
      .join('\n'),
  };
}
