import { breedName } from '@/lib/herd/breeds';
import type { IncomingAnimal } from '@/lib/store/herd/herdImport';

/**
 * The herd file that the government's online cattle service gives out: a header, a line for each animal, and a trailer
 * with their number. Commas part the fields; there is no quoting. The morning herd list has the same form.
 */
export type ChdHerdFile = {
  animals: IncomingAnimal[];
  reference: string | null;
  exportedOn: string | null;
  /** How many animals the file says that it holds. */
  declaredCount: number | null;
  /** Whether animals were read, and as many as the file says, where it says so. */
  ok: boolean;
};

/** Whether it says how many animals it holds, and holds them all: else it may have been cut short. */
export const isComplete = ({ animals, declaredCount }: ChdHerdFile) => declaredCount === animals.length;

const linesOf = (text: string) => text.trim().split(/\r?\n/);

export function looksLikeChd(text: string) {
  const [header = ''] = linesOf(text);
  const fields = header.split(',');
  return fields.length >= 5 && fields[1] === 'H' && /chd/i.test(header);
}

export function parseChd(text: string): ChdHerdFile {
  const animals: IncomingAnimal[] = [];
  let reference: string | null = null;
  let exportedOn: string | null = null;
  let declaredCount: number | null = null;

  for (const line of linesOf(text)) {
    const fields = line.split(',');
    if (fields[1] === 'H') {
      reference = fields[0] || null;
      exportedOn = dayOf(fields[3]);
    } else if (fields[1] === 'A') {
      const animal = animalOf(fields);
      if (animal) animals.push(animal);
    } else if (fields[1] === 'T') {
      const count = parseInt(fields[2] ?? '', 10);
      if (!Number.isNaN(count)) declaredCount = count;
    }
  }
  const ok = animals.length > 0 && (declaredCount === null || declaredCount === animals.length);
  return { animals, reference, exportedOn, declaredCount, ok };
}

function animalOf(fields: string[]): IncomingAnimal | null {
  const [, , , tag, breed, sex, dob, damTag, , sire, movedOn] = fields.map((field) => field.trim());
  if (!tag) return null;
  return {
    tag,
    species: 'cattle',
    sex: SEXES[sex?.toUpperCase() ?? ''] ?? null,
    dob: dayOf(dob),
    breed: breedName((breed ?? '').toUpperCase()) || null,
    damTag: damTag || null,
    sire: sire || null,
    movedOn: dayOf(movedOn),
  };
}

const SEXES: Record<string, 'male' | 'female'> = { M: 'male', F: 'female' };

/** The register stores only days that the calendar has, so that isn't looked at here. */
function dayOf(field = '') {
  const [, day, month, year] = /^(\d\d)\/(\d\d)\/(\d{4})$/.exec(field.trim()) ?? [];
  return year ? `${year}-${month}-${day}` : null;
}
