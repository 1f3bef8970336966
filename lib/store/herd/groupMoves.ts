import { fmtCount } from '@/lib/base/format';
import type { Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { insertAll } from '@/lib/store/rows';
import { animalLabel, type AnimalRecord } from './animals';
import type { AnimalEvent } from './events';
import type { CattleGroup } from './ladder';

/** What is written where cattle move up a group by themselves. */

export type GroupMove = {
  animalId: string;
  tag: string;
  breed: string | null;
  from: string;
  to: CattleGroup;
  months: number;
};

/** Writes a line into the history of each animal that moved. */
export async function recordMoves(moves: readonly (GroupMove & Pick<AnimalRecord, 'damTag'>)[], today: string, db: Db) {
  const events = moves.map((move): AnimalEvent => {
    const { animalId, to, months } = move;
    return {
      id: `move-${animalId}-${to}-${today}`, // two phones that make the same move write one event
      animalId,
      type: 'group_move',
      happenedAt: today,
      details: `${animalLabel(move)} hit ${fmtCount(months, 'month')} — moved into ${to}`,
      createdAt: nowIso(),
    };
  });
  await insertAll(db, 'events', events, 'INSERT OR IGNORE');
  if (moves.length) db.changed();
}
