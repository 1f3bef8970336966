import { Told } from '@/lib/device/dialogs';
import { save, type Db } from '@/lib/store/db';
import { recordWeights } from '@/lib/store/herd/events';
import { meta, setMeta } from '@/lib/store/meta';
import type { Session, TagsRead, Weighed } from './session';

/**
 * The weights that aren't saved yet. They are kept on this phone as they are added, so that neither a call nor an empty
 * battery loses them.
 */
export type Kept = {
  day: string;
  weighed: readonly Weighed[];
  /** Remembered for the next session, too. An older app didn't ask. */
  tagsRead?: TagsRead | null;
};

export const keptWeights = async () => (await meta('weighing')) as Kept | null;

export const keepWeights = ({ day, weighed, tagsRead }: Session, open?: Db) =>
  setMeta('weighing', { day, weighed, tagsRead } satisfies Kept, open);

/** Writes all weights into the animals' histories, in the order in which they were added. */
export const saveWeights = (session: Session) =>
  save(async (db) => {
    const { day, weighed } = session;
    const ids = JSON.stringify(weighed.map(({ animalId }) => animalId));
    const sql = 'SELECT id FROM animals WHERE id IN (SELECT value FROM json_each(?))';
    const known = new Set((await db.all<{ id: string }>(sql, ids)).map(({ id }) => id));
    const gone = weighed.filter(({ animalId }) => !known.has(animalId)).map(({ tag }) => tag);
    // One that was sold or died since was weighed all the same; one that was deleted has no history to write into.
    if (gone.length)
      throw new Told('Not on your register any more', `Take ${gone.join(', ')} off the list, then save.`);
    await recordWeights(weighed.map(({ animalId, kg }) => ({ animalId, kg, date: day })).reverse(), db);
    await keepWeights({ ...session, weighed: [] }, db);
  });
