import { groupBy } from '@/lib/base/groupBy';
import { select, type Db } from '@/lib/store/db';
import { animalsHere, type AnimalRecord } from './animals';
import { BY_LIST, comingsAndGoings, isByList, statusAfter } from './whereabouts';

/** The animals that but for a list would be on the farm, and when it was read: nobody has said yet what became of them. */
export async function goneByList(open?: Db) {
  const listed = await select<AnimalRecord>(
    open,
    `SELECT * FROM animals WHERE status = 'moved_off' AND id IN
       (SELECT animalId FROM events WHERE type = 'movement_off' AND ${BY_LIST})`,
  );
  if (!listed.length) return []; // as on most farms
  const ids = listed.map(({ id }) => id);
  const events = groupBy(await comingsAndGoings(ids, open), ({ animalId }) => animalId);
  return listed.flatMap((animal) => {
    const moves = events.get(animal.id) ?? [];
    const byList = moves.findLast(isByList);
    const isHereElse = statusAfter(moves.filter((move) => !isByList(move))) === 'on_farm';
    return byList && isHereElse ? { ...animal, listedAt: byList.createdAt } : [];
  });
}

/** The animals whose death or departure can be written down: those on the farm, and those that a list alone took off. */
export const mayLeave = async (open?: Db): Promise<AnimalRecord[]> => [
  ...(await animalsHere(open)),
  ...(await goneByList(open)),
];

/** Those of the picked that still may leave: another phone may have told meanwhile of what became of the others. */
export async function mayStillLeave(picked: readonly Pick<AnimalRecord, 'id'>[], open?: Db) {
  const byId = new Map((await mayLeave(open)).map((animal) => [animal.id, animal]));
  return picked.flatMap(({ id }) => byId.get(id) ?? []);
}
