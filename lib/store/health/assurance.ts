import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { save, select, type Db } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { saveMany } from '@/lib/store/rows';

/** The days that a bought-in animal spends here before it counts as assured, on the day after them. */
export const ASSURED_DAYS = 90;

export type AssuranceState = {
  assured: boolean;
  /** Null where time doesn't matter. */
  daysLeft: number | null;
  assuredFrom: string | null;
  reason: string;
};

export function assuranceFor(
  { arrivedOn, cameAssured }: Pick<AnimalRecord, 'arrivedOn' | 'cameAssured'>,
  today = todayIso(),
): AssuranceState {
  const always = { assured: true, daysLeft: null, assuredFrom: null };
  if (!isDay(arrivedOn)) return { ...always, reason: 'Home-bred — assured as long as the holding is.' };
  if (cameAssured === 1) return { ...always, reason: 'Bought from a farm-assured farm — already assured.' };
  const assuredFrom = addDays(arrivedOn, ASSURED_DAYS + 1);
  const daysLeft = daysBetween(today, assuredFrom);
  return daysLeft <= 0
    ? { assured: true, daysLeft: 0, assuredFrom, reason: `On the holding since ${arrivedOn}.` }
    : {
        assured: false,
        daysLeft,
        assuredFrom,
        reason: `Came on ${arrivedOn}. If it came from another assured farm, that time counts too — check with the market.`,
      };
}

/** Whether the farm is in an assurance scheme. */
export const getFarmAssured = (open?: Db) => metaOrNone('farmAssured', open);

export const setFarmAssured = (isAssured: boolean, open?: Db) =>
  save(async (db) => {
    await setMeta('farmAssured', isAssured, db);
  }, open);

/** States whether the listed animals came from a farm-assured farm; says how many ids it was given. */
export const setCameAssuredMany = (ids: readonly string[], cameAssured: boolean, open?: Db) =>
  saveMany('animals', ids, { cameAssured: Number(cameAssured) }, open);

/** The bought-in cattle not assured yet, those that soon will be first. */
export async function awaitingAssurance() {
  const today = todayIso();
  const boughtIn = await select<AnimalRecord>(
    undefined,
    `SELECT * FROM animals WHERE status = 'on_farm' AND species = 'cattle' AND arrivedOn IS NOT NULL`,
  );
  return boughtIn
    .map((animal) => ({ animal, state: assuranceFor(animal, today) }))
    .filter(({ state }) => !state.assured)
    .sort((a, b) => (a.state.daysLeft ?? 0) - (b.state.daysLeft ?? 0));
}

/** Those of them whose origin the farmer hasn't stated. */
export const boughtInToConfirm = async () =>
  (await awaitingAssurance()).map(({ animal }) => animal).filter(({ cameAssured }) => cameAssured === null);
