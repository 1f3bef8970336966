import { todayIso } from '@/lib/base/days';
import { readNumber } from '@/lib/base/readNumber';
import { Told } from '@/lib/device/dialogs';
import { save } from '@/lib/store/db';
import { getAnimal } from '@/lib/store/herd/animals';
import { recordNote, recordWeight } from '@/lib/store/herd/events';

/** What may be kept of a calving besides the birth itself. */

export const CALVINGS = ['On her own', 'Easy pull', 'Hard pull', 'Vet', 'Caesarean'] as const;
export const SUCKLINGS = ['Sucked on its own', 'Needed help', 'Tubed', 'Not yet'] as const;

export type CalfDetails = { calving: string; sucking: string; weight: string; notes: string };

export const NO_DETAILS: CalfDetails = { calving: '', sucking: '', weight: '', notes: '' };

/** The weight that was typed; null where it is none. */
export function birthWeight(typed: string) {
  const kg = readNumber(typed);
  return kg && kg > 0 ? kg : null;
}

const noteFrom = ({ calving, sucking, notes }: CalfDetails) =>
  [calving && `Calving: ${calving.toLowerCase()}`, sucking, notes.trim()].filter(Boolean).join(' · ');

/** Writes a weighing and a note, each only where there is something to write. */
export async function saveCalfDetails(animalId: string, details: CalfDetails, dob?: string) {
  const date = dob || todayIso();
  const kg = birthWeight(details.weight);
  const text = noteFrom(details);
  if (!kg && !text) return;
  await save(async (db) => {
    if (!(await getAnimal(animalId, db)))
      throw new Told('No such calf', 'It isn’t on your register, so nothing was saved.');
    if (kg) await recordWeight({ animalId, kg, date }, db);
    if (text) await recordNote({ animalId, text, date }, db);
  });
}
