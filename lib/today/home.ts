import { MONTHS, WEEKDAYS } from '@/lib/base/days';
import { selectOne } from '@/lib/store/db';
import { metaOrNone } from '@/lib/store/meta';

/** What Home says of the farm itself; a farm that can't be read has no name. */
export async function homeHead() {
  const [name, testAnimal] = await Promise.all([
    metaOrNone('farmName'),
    selectOne(undefined, `SELECT 1 FROM animals WHERE id >= 'test-' AND id < 'test.' LIMIT 1`).catch(() => undefined),
  ]);
  return { name: name.trim(), isTest: Boolean(testAnimal) };
}

/** Wednesday 17 December, where the phone is. */
export const dayInWords = (now = new Date()) => `${WEEKDAYS[now.getDay()]} ${now.getDate()} ${MONTHS[now.getMonth()]}`;
