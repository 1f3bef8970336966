import { addDays } from '@/lib/base/days';
import { sumOf, wholePence } from '@/lib/base/money';
import type { AccountsYear, YearEndAnswers } from '@/lib/books/yearEnd/yearEndPack';
import type { Host } from '../host';
import { keptTo } from './answers';
import { livestockOn, type Held } from './livestock';

const BREEDING = ['cows', 'bulls'];

/** On the herd basis breeding cattle are kept, not traded: they aren't stock. */
const isStock = ({ key }: Held, { herdBasis }: YearEndAnswers) => !herdBasis || !BREEDING.includes(key);

/** What animals count at: nothing is known before the farmer says what the home-bred ones would have made. */
function valueOf(held: Held, answers: YearEndAnswers) {
  const { key, cost, homeBred, share } = held;
  const market = answers.livestockMarket[key];
  if (!isStock(held, answers)) return 0;
  if (homeBred && market === undefined) return undefined;
  return sumOf([cost, wholePence(homeBred * (market ?? 0) * share)]);
}

/** All stock on a day, and what is still to be said before its value is known. */
function stockOn(host: Host, farm: string, day: string, answers: YearEndAnswers) {
  const rows = livestockOn(host, farm, day).map((held) => ({ ...held, value: valueOf(held, answers) }));
  const unvalued = rows.flatMap(({ label, value }) => (value === undefined ? label.toLowerCase() : []));
  const missing = unvalued.length ? [`market values (${unvalued.join(', ')})`] : [];
  if (answers.stockOnHand === null) missing.push("what's in the shed");
  return { rows, missing, total: sumOf([answers.stockOnHand ?? 0, ...rows.map(({ value }) => value ?? 0)]) };
}

/** The stock at a year's end, and how it changed: as long as one of its ends isn't known, that is taken for nothing. */
export function stockOf(host: Host, farm: string, { from, to }: AccountsYear, answers: YearEndAnswers) {
  const { rows, missing, total } = stockOn(host, farm, to, answers);
  const dayBefore = addDays(from, -1);
  const kept = keptTo(host, farm, dayBefore);
  // A herd that is on the herd basis by now wasn't stock that the farm has lost since.
  const previous = kept && stockOn(host, farm, dayBefore, { ...kept.answers, herdBasis: answers.herdBasis });
  const hasPrevious = !!previous && !previous.missing.length;
  const opening = hasPrevious ? previous.total : answers.openingStock;
  if (opening === null) missing.push('all stock a year before');
  return {
    livestock: { rows },
    inShed: answers.stockOnHand,
    total,
    opening,
    missing,
    hasPrevious,
    stockChange: missing.length || opening === null ? 0 : sumOf([total, -opening]),
  };
}
