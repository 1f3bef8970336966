import { call, getFarmCode } from '@/lib/link/call';
import { notifyChange, select } from '@/lib/store/db';
import { meta } from '@/lib/store/meta';
import { createFarmBackup } from './farm';

declare module '@/lib/link/actions' {
  interface SyncActions {
    testHerd: { ask: object; reply: { on?: boolean } };
  }
}

/** Shows a new phone a farm at work, when the service host has one to offer. */
export async function autoStartTestFarm(): Promise<boolean> {
  if (await getFarmCode()) return false;
  if ((await meta('role')) === 'worker') return false;
  if (await hasCattle()) return false;
  const { on } = await call({ action: 'testHerd' }).catch(() => ({ on: false }));
  // On a weak signal the answer takes long enough for the farmer to record a first calf.
  if (on !== true || (await hasCattle())) return false;
  const owner = (await meta('userName')).trim();
  await createFarmBackup(owner ? `${owner}'s test farm` : 'Test farm', true);
  notifyChange();
  return true;
}

const hasCattle = () =>
  select(undefined, `SELECT 1 FROM animals WHERE species = 'cattle' LIMIT 1`).then(
    (found) => found.length > 0,
    () => false,
  );
