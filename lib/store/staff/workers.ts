import { save, select, type Db } from '@/lib/store/db';
import { meta, metaOrNone, setMeta } from '@/lib/store/meta';

/** Workers are known only by the names on shifts and the rota, compared to the letter. */
export async function knownWorkers(open?: Db) {
  const found = await select<{ worker: string }>(open, 'SELECT worker FROM shifts UNION SELECT worker FROM rota');
  return found.map(({ worker }) => worker).sort((a, b) => a.localeCompare(b));
}

export const archivedWorkers = (open?: Db) => metaOrNone('archivedWorkers', open);
export const hiddenWorkers = (open?: Db) => metaOrNone('hiddenWorkers', open);

export async function activeWorkers(open?: Db) {
  const archived = await archivedWorkers(open);
  return (await knownWorkers(open)).filter((name) => !archived.includes(name));
}

/** The archived workers that the farmer still wants to see. */
export async function listArchivedWorkers(open?: Db) {
  const hidden = await hiddenWorkers(open);
  return (await archivedWorkers(open)).filter((name) => !hidden.includes(name));
}

const change = (key: 'archivedWorkers' | 'hiddenWorkers', edit: (names: string[]) => string[], open?: Db) =>
  save(async (db) => setMeta(key, edit(await meta(key, db)), db), open);

const withName = (name: string) => (list: string[]) => (list.includes(name) ? list : [...list, name]);
const withoutName = (name: string) => (list: string[]) => list.filter((other) => other !== name);

export const archiveWorker = (name: string, open?: Db) => change('archivedWorkers', withName(name), open);

export const unarchiveWorker = (name: string, open?: Db) => change('archivedWorkers', withoutName(name), open);

/** Hides an archived worker from the lists; their hours and rota stay. */
export const forgetWorker = (name: string, open?: Db) => change('hiddenWorkers', withName(name), open);

/** Who was forgotten and works again is back, as if they had never left: no list shows them to be brought back by hand. */
export const welcomeBack = (name: string, open?: Db) =>
  save(async (db) => {
    if (!(await hiddenWorkers(db)).includes(name)) return;
    for (const key of ['archivedWorkers', 'hiddenWorkers'] as const) await change(key, withoutName(name), db);
  }, open);

/** The day of the month that wages are paid on; 0 for none. */
export async function getPayday(open?: Db) {
  const day = (await metaOrNone('payday', open)) ?? 0;
  return day >= 1 && day <= 31 ? day : 0;
}

export const setPayday = (day: number, open?: Db) => save((db) => setMeta('payday', day, db), open);
