import { addDays } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { select, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { stayPut } from '@/lib/store/land/stayPut';
import { forgetRow, insertAll, updateAll } from '@/lib/store/rows';
import { animalLabel, type AnimalRecord } from './animals';
import { AGING } from './deadlines';
import type { AnimalEvent } from './events';
import { groupRules } from './groupRules';
import { LADDER, type CattleGroup, type Rung } from './ladder';
import { nextGroup, rungOf, type Climber } from './nextGroup';

/** What is written where cattle move up a group by themselves, and how that is taken back. */

export type GroupMove = {
  animalId: string;
  tag: string;
  breed: string | null;
  from: string;
  to: CattleGroup;
  months: number;
};

const INTO = ' — moved into ';

/** Writes a line into the history of each animal that moved. */
export async function recordMoves(moves: readonly (GroupMove & Pick<AnimalRecord, 'damTag'>)[], today: string, db: Db) {
  const events = moves.map((move): AnimalEvent => {
    const { animalId, to, months } = move;
    return {
      id: `move-${animalId}-${to}-${today}`, // two phones that make the same move write one event
      animalId,
      type: 'group_move',
      happenedAt: today,
      details: `${animalLabel(move)} hit ${fmtCount(months, 'month')}${INTO}${to}`,
      createdAt: nowIso(),
    };
  });
  await insertAll(db, 'events', events, 'INSERT OR REPLACE');
  if (moves.length) db.changed();
}

/** Those who go highest go first: a group has left its field by the time that the one below it moves up. */
export async function putInto(cattle: readonly { id: string; to: Rung }[], db: Db) {
  for (const groupName of [...LADDER].reverse()) {
    const ids = cattle.filter(({ to }) => to === groupName).map(({ id }) => id);
    if (!ids.length) continue;
    await stayPut(ids, groupName, db);
    await updateAll(db, 'animals', ids, { groupName });
  }
}

/** Takes back what a phone did whose clock was ahead. */
export async function undoMovesAhead(today: string, db: Db) {
  const tomorrow = addDays(today, 1); // a clock that is a little ahead has that day before midnight
  const sql = `SELECT id FROM events WHERE type = 'group_move' AND happenedAt > ?`;
  const ids = (await select<{ id: string }>(db, sql, tomorrow)).map(({ id }) => id);
  if (!ids.length) return;
  await leaveGroups(ids, today, db);
  for (const id of ids) await forgetRow('events', id, db);
  db.changed();
}

/**
 * Puts cattle that are still where these moves took them back to where their age and the farm's rules have them. The
 * lines in their history are the caller's to remove.
 */
export async function leaveGroups(eventIds: readonly string[], today: string, db: Db) {
  const moves = await select<Pick<AnimalEvent, 'animalId' | 'details'>>(
    db,
    `SELECT animalId, details FROM events WHERE type = 'group_move' AND id IN (SELECT value FROM json_each(?))
     ORDER BY happenedAt, createdAt`,
    JSON.stringify(eventIds),
  );
  if (!moves.length) return;
  const movedInto = new Map(moves.map(({ animalId, details }) => [animalId, details.split(INTO)[1]]));
  const cattle = await select<Climber>(
    db,
    `SELECT ${AGING}, groupName FROM animals WHERE id IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...movedInto.keys()]),
  );
  const rules = await groupRules(db);
  const back = cattle.flatMap(({ groupName, ...animal }) => {
    const to = groupName === movedInto.get(animal.id) && nextGroup({ ...animal, groupName: null }, rules, today);
    return to && rungOf(to) < rungOf(groupName) ? [{ id: animal.id, to }] : [];
  });
  await putInto(back, db);
  if (back.length) db.changed();
}
