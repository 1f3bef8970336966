import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { select, type Db } from '@/lib/store/db';
import { FLOCK, groupDosed, isFlockDose, withNames, type TreatmentRecord } from './treatments';
import { IS_HERE } from './withdrawals';

/** Doses that fall due again on one day, and can be given in one go: `stock` tells to whom. */
export type DosesAgain = { product: string; redoseOn: string; stock: string };

/** `who` is the one animal's tag, or how many animals there are. */
export type RedoseDue = DosesAgain & { who: string; daysLeft: number };

/** The cattle, the sheep with a tag, or one of the groups that are counted. */
const STOCK = `CASE WHEN headCount IS NULL THEN COALESCE(species, 'cattle') ELSE LOWER(animalId) END`;

/**
 * The later doses of the same product. Two of one day may be one dose that two phones wrote down: the one that says nothing
 * of a next takes no reminder away.
 */
const LATER = `FROM treatments AS later
  WHERE LOWER(TRIM(later.product)) = LOWER(TRIM(dose.product))
    AND (later.treatedAt, later.createdAt) > (dose.treatedAt, dose.createdAt)
    AND (later.treatedAt > dose.treatedAt OR COALESCE(later.redoseOn, '') <> '')`;

/** How many of a dosed group there still are, where the farm counts it. */
const LEFT = `MIN(headCount, COALESCE(
  (SELECT SUM(flock.headCount) FROM flock WHERE flock.headCount > 0 AND LOWER('${FLOCK}' || name) = LOWER(animalId)),
  headCount))`;

/**
 * An animal had its second dose with any later one. A group may be dosed on several days, shrink or grow: it had its own when
 * more than half of those left were done, nearer to the day that this is due than to the first.
 */
const DONE_AGAIN = `CASE WHEN headCount IS NULL THEN EXISTS (SELECT 1 ${LATER} AND later.animalId = dose.animalId)
  ELSE (SELECT TOTAL(later.headCount) ${LATER}
    AND later.animalId GLOB '${FLOCK}*' AND LOWER(later.animalId) = LOWER(dose.animalId)
    AND julianday(later.treatedAt) * 2 > julianday(dose.treatedAt) + julianday(dose.redoseOn)) * 2 > ${LEFT} END`;

const STILL_DUE = `${IS_HERE} AND NOT ${DONE_AGAIN}`;

/** The second doses due within so many days, a line for each product, day and kind of stock. */
export const redosesDue = (days = 7, open?: Db) => redosesFrom(todayIso(), days, open);

type Together = DosesAgain & Pick<TreatmentRecord, 'animalId' | 'animalTag'> & { count: number };

/** The same for the days from `from` on, also those that have passed. */
export async function redosesFrom(from: string, days: number, open?: Db): Promise<RedoseDue[]> {
  const today = todayIso();
  const rows = await select<Together>(
    open,
    `SELECT product, redoseOn, ${STOCK} AS stock, animalId, animalTag, SUM(COALESCE(headCount, 1)) AS count
     FROM treatments AS dose WHERE redoseOn BETWEEN ? AND ? AND ${STILL_DUE}
     GROUP BY redoseOn, product, stock ORDER BY redoseOn, MIN(rowid)`,
    from,
    addDays(today, days),
  );
  return (await withNames(rows, open))
    .filter(({ redoseOn }) => isDay(redoseOn))
    .map((dose) => {
      const { product, redoseOn, stock, count } = dose;
      const many = isFlockDose(dose) ? groupDosed(dose).toLowerCase() : 'animals';
      const who = count === 1 ? dose.animalTag : `${count} ${many}`;
      return { product, redoseOn, stock, who, daysLeft: daysBetween(today, redoseOn) };
    });
}

/** Such doses one by one, without those of animals that were done again since, or have left. */
export const dosesAgain = ({ product, redoseOn, stock }: DosesAgain, open?: Db) =>
  select<Pick<TreatmentRecord, 'animalId' | 'headCount'>>(
    open,
    `SELECT animalId, headCount FROM treatments AS dose
     WHERE product = ? AND redoseOn = ? AND ${STOCK} = ? AND ${STILL_DUE}`,
    product,
    redoseOn,
    stock,
  );
