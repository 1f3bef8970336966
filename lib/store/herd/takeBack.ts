import { select, type Db } from '@/lib/store/db';
import { animalsHere } from './animals';

/**
 * Each death or departure that was taken back leaves a note in the farm's history, so that all phones know of it. Its id
 * is this and the id of the report that went with it: the animal's, the kind and the day.
 */
const TAKEN_BACK = 'taken-back-';

const animalIn = (noteId: string) => /^taken-back-(.+)-(?:death|movement_off)-/.exec(noteId)?.[1];

/**
 * The animals on the farm whose death or departure was taken back. The cattle register may have been told of it, or had
 * them off its list before: that they aren't on it says nothing of whether they are here.
 */
export async function takenBackAfterFiling(open?: Db): Promise<ReadonlySet<string>> {
  const notes = await select<{ id: string }>(open, `SELECT id FROM events WHERE id GLOB '${TAKEN_BACK}*'`);
  if (!notes.length) return new Set();
  const takenBack = new Set(notes.map(({ id }) => animalIn(id)));
  return new Set((await animalsHere(open)).flatMap(({ id }) => (takenBack.has(id) ? [id] : [])));
}
