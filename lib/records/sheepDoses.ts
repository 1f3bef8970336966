import { groupBy } from '@/lib/base/groupBy';
import type { TreatmentRecord } from '@/lib/store/health/treatments';

/** What a line of the medicine record says of a dose, but for the animal. */
const SAID = [
  'product',
  'batch',
  'treatedAt',
  'startedAt',
  'dose',
  'administeredBy',
  'reason',
  'withdrawalDays',
] as const satisfies (keyof TreatmentRecord)[];

/** The medicine book with one line for all tagged sheep that were given the same. */
export function groupSheepDoses(treatments: readonly TreatmentRecord[]): TreatmentRecord[] {
  const groups = groupBy(treatments, (treatment) =>
    treatment.species === 'sheep' && treatment.headCount === null
      ? JSON.stringify(SAID.map((column) => String(treatment[column] ?? '')))
      : treatment.id,
  );
  return [...groups.values()].map((doses) =>
    doses.length === 1
      ? doses[0]!
      : { ...doses[0]!, animalTag: doses.map(({ animalTag }) => animalTag).join(', '), headCount: doses.length },
  );
}
