import { MONTHS, WEEKDAYS } from '@/lib/base/days';
import { selectOne } from '@/lib/store/db';
import { metaOrNone } from '@/lib/store/meta';

/** Whether the farm is one that the service host made up: its animals have ids of their own there. */
export const isTestFarm = async () =>
  !!(await selectOne(undefined, `SELECT 1 FROM animals WHERE id >= 'test-' AND id < 'test.' LIMIT 1`));

/** What Home says of the farm itself; a farm that can't be read has no name. */
export async function homeHead() {
  const [name, isTest] = await Promise.all([metaOrNone('farmName'), isTestFarm().catch(() => false)]);
  return { name: name.trim(), isTest };
}

/** Wednesday 17 December, where the phone is. */
export const dayInWords = (now = new Date()) => `${WEEKDAYS[now.getDay()]} ${now.getDate()} ${MONTHS[now.getMonth()]}`;
