import { groupBy } from '@/lib/base/groupBy';
import { tagParts } from '@/lib/base/tags';
import { isFlockDose, type TreatmentRecord } from '@/lib/store/health/treatments';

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
export const groupSheepDoses = (treatments: readonly TreatmentRecord[]) =>
  grouped(treatments, (doses) => [together(doses, (tags) => tags.join(', '))]);

/** Whether such a line is about several sheep, each with a dose of its own. */
export const areTogether = (treatment: TreatmentRecord) => (treatment.headCount ?? 1) > 1 && !isFlockDose(treatment);

/** So many fit on a sheet even where they are lambs without a tag, each called by its mother's. */
const PER_LINE = 20;

/** The same on paper, with the sheep in the order of their tags. */
export const sheepDosesOnPaper = (treatments: readonly TreatmentRecord[]) =>
  grouped(treatments, (doses) => {
    const inOrder = [...doses].sort((one, other) => (one.animalTag < other.animalTag ? -1 : 1));
    const lines = [];
    for (let at = 0; at < doses.length; at += PER_LINE)
      lines.push(together(inOrder.slice(at, at + PER_LINE), withMarksOnce));
    return lines;
  });

function grouped(
  treatments: readonly TreatmentRecord[],
  linesOf: (doses: readonly TreatmentRecord[]) => TreatmentRecord[],
) {
  const groups = groupBy(treatments, (treatment) =>
    treatment.species === 'sheep' && treatment.headCount === null
      ? JSON.stringify(SAID.map((column) => String(treatment[column] ?? '')))
      : treatment.id,
  );
  return [...groups.values()].flatMap((doses) => (doses.length === 1 ? doses : linesOf(doses)));
}

const together = (doses: readonly TreatmentRecord[], inWords: (tags: string[]) => string): TreatmentRecord => ({
  ...doses[0]!,
  animalTag: inWords(doses.map(({ animalTag }) => animalTag)),
  headCount: doses.length,
});

/** UK0 123456 00001, 00002; UK0 654321 00001 */
const withMarksOnce = (tags: string[]) =>
  [...groupBy(tags, (tag) => tagParts(tag)?.small)]
    .map(([mark, own]) => (mark ? `${mark} ${own.map((tag) => tagParts(tag)!.big).join(', ')}` : own.join(', ')))
    .join('; ');
