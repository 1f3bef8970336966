import { csvText, plainText } from '@/lib/base/csv';
import { fmtDate } from '@/lib/base/format';
import type { WeightRow } from '@/lib/store/herd/weighings';

const HEADER = [
  'Tag',
  'Breed',
  'Group',
  'Date',
  'Weight (kg)',
  'Days since last',
  'Gain (kg)',
  'DLWG (kg/day)',
  'Overall DLWG (kg/day)',
];

/** The weights as a spreadsheet: a line a weighing, by tag, each animal's oldest first. */
export function weightsCsv(rows: readonly WeightRow[]) {
  const { compare } = new Intl.Collator();
  const byTag = [...rows].sort((a, b) => compare(a.animal.tag, b.animal.tag));
  const lines = byTag.flatMap(({ animal, weighings, latest, overallDlwg }) =>
    weighings.map((weighing) => [
      plainText(animal.tag),
      plainText(animal.breed),
      plainText(animal.groupName),
      fmtDate(weighing.date),
      weighing.kg,
      weighing.days,
      weighing.gain,
      weighing.dlwg?.toFixed(2),
      weighing === latest ? overallDlwg?.toFixed(2) : null,
    ]),
  );
  return csvText([HEADER, ...lines]);
}
