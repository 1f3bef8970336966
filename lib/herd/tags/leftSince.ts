import { tell } from '@/lib/device/dialogs';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { mayLeave } from '@/lib/store/herd/mayLeave';
import { fullName } from './untagged';

/**
 * Looks, before a wizard saves, for those of its animals that have left the farm since they were picked, and tells of
 * them: nothing would be recorded of them here.
 */
export async function leftSince(picked: readonly AnimalRecord[]) {
  const here = new Set((await mayLeave().catch(() => picked)).map(({ id }) => id));
  const left = picked.filter(({ id }) => !here.has(id));
  if (!left.length) return [];
  const names = left.map(fullName).join(', ');
  await tell('Off the farm already', `Another phone has recorded what became of ${names}. Check what it says.`);
  return left;
}
