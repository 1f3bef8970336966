import { save } from '@/lib/store/db';
import { getAnimal, recordDeath, type AnimalRecord } from '@/lib/store/herd/animals';
import { getCollector, setCollector } from '@/lib/store/herd/reports';

/** What the farmer says about animals that died. */
export type DeathAnswers = {
  dead: readonly AnimalRecord[];
  date: string;
  /** The fallen-stock collector, where another than last time's was typed. */
  name?: string;
  phone?: string;
};

export const newDeath = (today: string): DeathAnswers => ({ dead: [], date: today });

/** One save for all. What was typed of the collector is kept for next time. */
export const saveDeaths = ({ dead, date, name, phone }: DeathAnswers) =>
  save(async (db) => {
    for (const { id } of dead) {
      // Another phone may have told of its death meanwhile.
      if ((await getAnimal(id, db))?.status === 'on_farm') await recordDeath({ animalId: id, date }, db);
    }
    const last = await getCollector(db);
    await setCollector(name ?? last.name, phone ?? last.phone, db);
  });
