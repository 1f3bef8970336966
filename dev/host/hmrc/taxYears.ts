import { addDays, addMonths } from '@/lib/base/days';

export type TaxQuarter = { taxYear: string; start: string; end: string; due: string };
export type TaxYear = { taxYear: string; start: string; end: string; due: string; quarters: TaxQuarter[] };

/**
 * The tax year that ends in a calendar year, with what HMRC wants for it by when: "2025-26". Each quarter's update has the
 * whole year up to its end.
 */
function taxYearTo(year: number): TaxYear {
  const taxYear = `${year - 1}-${String(year).slice(2)}`;
  const start = `${year - 1}-04-06`;
  const quarters = [3, 6, 9, 12].map((months) => {
    const next = addMonths(start, months);
    return { taxYear, start, end: addDays(next, -1), due: addDays(addMonths(next, 1), 1) };
  });
  return { taxYear, start, end: `${year}-04-05`, due: `${year + 1}-01-31`, quarters };
}

function endingYear(day: string) {
  const year = Number(day.slice(0, 4));
  return day <= taxYearTo(year).end ? year : year + 1;
}

/**
 * The tax years that HMRC follows a farm in, up to the one that runs: they begin with the one before the farm was linked,
 * and its last quarter, so that a year's end can be tried on any day.
 */
export function taxYears(since: string, today: string): TaxYear[] {
  const [first, last] = [endingYear(since) - 1, endingYear(today)];
  return Array.from({ length: last - first + 1 }, (_, i) => {
    const year = taxYearTo(first + i);
    const quarters = i === 0 ? year.quarters.slice(-1) : year.quarters.filter(({ end }) => addMonths(end, -3) < today);
    return { ...year, quarters };
  });
}
