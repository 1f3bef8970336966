import { readObject } from '@/lib/base/json';
import type { Db } from '@/lib/store/db';
import { deleteFieldEvent, listFieldEvents, type FieldEventDetails } from '@/lib/store/land/fieldEvents';
import { isOpenStay, storedStays } from '@/lib/store/land/grazing';
import { forgetRow, update } from '@/lib/store/rows';

/** Stock that leaves a field within the hour has hardly touched its grass: mostly the wrong field was tapped. */
const SHORTEST_STAY = 3_600_000;

type Back = { groupKey: string; fieldId: string; day: string; headCount: number };

/**
 * Where a group goes straight back to the field that it just came from, its last move is taken back: its stay there goes
 * on, and the other field rests as before. Tells whether that was so.
 */
export async function takeBackMove({ groupKey, fieldId, day, headCount }: Back, db: Db) {
  const [slip, before] = (await storedStays(db)).filter((stay) => stay.groupKey === groupKey);
  if (!slip || !isOpenStay(slip) || slip.inOn !== day || slip.fieldId === fieldId) return false;
  if (before?.fieldId !== fieldId || before.outOn !== day) return false;
  if (!(Date.now() - Date.parse(slip.createdAt) < SHORTEST_STAY)) return false; // nor where that doesn't read

  await update(db, 'grazing', before.id, { outOn: null, headCount });
  await forgetRow('grazing', slip.id, db);
  const ends = [
    { at: fieldId, way: 'out' },
    { at: slip.fieldId, way: 'in' },
  ] as const;
  for (const { at, way } of ends) {
    const record = (await listFieldEvents(at, db)).find(({ happenedOn, details }) => {
      const move = readObject<FieldEventDetails>(details);
      return happenedOn === day && move.group === groupKey && move[way];
    });
    if (record) await deleteFieldEvent(record.id, db);
  }
  return true;
}
