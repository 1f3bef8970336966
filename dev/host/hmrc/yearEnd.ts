import { sumOf } from '@/lib/base/money';
import { dayWords } from '@/lib/books/dateWords';
import type { ItsaCalculation, YearEndStatus } from '@/lib/books/incomeTax/itsa';
import { yearEndLabel } from '@/lib/money/periods';
import type { Host } from '../host';
import { businessOf } from './actions';
import { filed } from './itsaFilings';
import { taxDue } from './taxDue';
import type { TaxYear } from './taxYears';
import { accountsFor, fingerprint } from './tradeFigures';

/** The year's profit with its adjustments, as the year-end pack has them now. */
export function yearFigures(host: Host, farm: string, { taxYear, end }: TaxYear) {
  const { books, adjustments: lines, taxableProfit: profit } = accountsFor(host, farm, end);
  return { lines, profit, fingerprint: fingerprint(taxYear, books.hmrc, lines) };
}

/** How far a tax year's end has come. */
export function yearEndOf(host: Host, farm: string, year: TaxYear) {
  const { taxYear, end } = year;
  const now = yearFigures(host, farm, year);
  const update = filed(host, farm, taxYear, `update ${end}`);
  const accounting = filed(host, farm, taxYear, 'accounting');
  const periods = filed(host, farm, taxYear, 'periods');
  const adjusted = filed(host, farm, taxYear, 'adjustments');
  const losses = filed(host, farm, taxYear, 'losses');
  const otherIncome = filed(host, farm, taxYear, 'otherIncome')?.body;
  const refunded = filed(host, farm, taxYear, 'refunded')?.body;

  const yearEnd = businessOf(host, farm).yearEnd || 'tax';
  const aligned = ['tax', '03'].includes(yearEnd);
  const profit = adjusted?.body.profit ?? 0;
  const thisYear = Math.max(0, -profit);
  const isAdjusted = adjusted?.body.fingerprint === now.fingerprint;
  const areLossesTold = losses?.body.thisYear === thisYear;
  const { broughtForward, choice, carryBackIncomeTax, carryBackClass4 } = losses?.body ?? {};
  const carryBack = choice === 'back' ? { incomeTax: carryBackIncomeTax, class4: carryBackClass4 } : undefined;
  const steps: [string, unknown][] = [
    ['the last quarterly update', update],
    ['how you keep your accounts', accounting],
    ['your accounts year', periods],
    ['the year-end adjustments', isAdjusted],
    ['losses', areLossesTold],
    ['other income', otherIncome && otherIncome !== 'not_added'],
    ['tax refunded or set off', refunded],
  ];
  return {
    declaredAt: filed(host, farm, taxYear, 'return')?.at,
    lastUpdate: update?.at,
    accounting: { confirmedAt: accounting?.at, held: accounting ? 'ACCRUAL' : 'CASH' },
    periods: {
      words: aligned
        ? `Your accounts run to ${yearEndLabel(yearEnd)}, which HMRC take as the tax year to ${dayWords(end)}.`
        : `Your accounts run to ${yearEndLabel(yearEnd)}.`,
      aligned,
      sentAt: periods?.at,
    },
    adjustments: {
      lines: now.lines,
      fingerprint: now.fingerprint,
      ...(adjusted && {
        sentAt: adjusted.at,
        stale: !isAdjusted,
        summary: { taxableProfit: Math.max(0, profit), loss: thisYear },
      }),
    },
    losses: { broughtForward, choice, carryBack, thisYear, at: losses?.at, stale: !!losses && !areLossesTold },
    otherIncome,
    refunded,
    missing: steps.filter(([, isDone]) => !isDone).map(([name]) => name),
  } satisfies YearEndStatus;
}

/** HMRC's sum of the whole year, from what it was told. Its id names all of that. */
export function yearTax(
  farm: string,
  { taxYear }: TaxYear,
  { adjustments, losses, refunded }: ReturnType<typeof yearEndOf>,
) {
  const { summary } = adjustments;
  const calculation = taxDue({
    profit: summary?.taxableProfit ?? 0,
    lossesBefore: losses.broughtForward,
    savedBefore: sumOf([losses.carryBack?.incomeTax ?? 0, losses.carryBack?.class4 ?? 0]),
    refunded: refunded?.amount,
  });
  return {
    ...calculation,
    calculationId: `made-up-${fingerprint(farm, taxYear, calculation)}`,
  } satisfies ItsaCalculation;
}
