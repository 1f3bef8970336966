import { notifyChange, select } from '@/lib/store/db';
import { call, getFarmCode, meta } from './call';
import { createFarmBackup } from './farm';

/** Shows a new phone a farm at work, when the service host has one to offer. */
export async function autoStartTestFarm(): Promise<boolean> {
  if (await getFarmCode()) return false;
  if ((await meta('role')) === 'worker') return false;
  const cattle = await select(undefined, `SELECT 1 FROM animals WHERE species = 'cattle' LIMIT 1`).catch(() => []);
  if (cattle.length) return false;
  const { on } = await call({ action: 'testHerd' }).catch(() => ({ on: false }));
  if (on !== true) return false;
  const owner = (await meta('userName'))?.trim();
  await createFarmBackup(owner ? `${owner}'s test farm` : 'Test farm');
  notifyChange();
  return true;
}
