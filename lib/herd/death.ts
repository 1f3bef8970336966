import { save } from '@/lib/store/db';
import { recordDeath, type AnimalRecord } from '@/lib/store/herd/animals';
import { countsSheep } from '@/lib/store/herd/flock';
import { mayStillLeave } from '@/lib/store/herd/mayLeave';
import { calvesBeingRegistered, getCollector, leavesPassport, setCollector } from '@/lib/store/herd/reports';

/** What the farmer says about animals that died. */
type DeathAnswers = {
  dead: readonly AnimalRecord[];
  date: string;
  /** The fallen-stock collector, where another than last time's was typed. */
  name?: string;
  phone?: string;
};

export const newDeath = (today: string): DeathAnswers => ({ dead: [], date: today });

/** What the wizard goes by, besides the animals that it lists. */
export async function readDeathForm() {
  const [collector, registering, counts] = await Promise.all([
    getCollector(),
    calvesBeingRegistered(),
    countsSheep().catch(() => false),
  ]);
  return { collector, registering, countsSheep: counts };
}

/** Whether any of them leaves a passport, which the farmer has to post back. */
export const leavePassports = ({ dead, date }: DeathAnswers, registering: ReadonlySet<string | null> = new Set()) =>
  dead.some((animal) => leavesPassport(animal, date, registering));

/** One save for all. What was typed of the collector is kept for next time. */
export const saveDeaths = ({ dead, date, name, phone }: DeathAnswers) =>
  save(async (db) => {
    for (const { id } of await mayStillLeave(dead, db)) await recordDeath({ animalId: id, date }, db);
    const last = await getCollector(db);
    await setCollector(name ?? last.name, phone ?? last.phone, db);
  });
