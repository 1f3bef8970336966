/*
 * Takes a finished tax year from its last update to the return. Each step files one answer, and
 * `yearEndOf` gathers them into a status that says what is still missing; the final calculation
 * and the return both wait until nothing is. The order matters in places: the last update comes
 * before the adjustments, and these come before the losses. Steps can be sent again, and the
 * latest filing stands.
 */
import { isNumber } from '@/lib/base/json';
import type { IncomeTaxActions } from '@/lib/books/incomeTax/itsa';
import type { Host } from '../host';
import { refuse, type Acts } from './actions';
import { file, filed } from './itsaFilings';
import { yearOf, yearOver } from './itsaYears';
import { taxDue } from './taxDue';
import type { TaxYear } from './taxYears';
import { yearEndOf, yearFigures, yearTax } from './yearEnd';

/** A sum as it may go on a tax return. */
function pounds(amount: unknown) {
  // Zero is an answer in its own right, while a missing amount is refused.
  if (!isNumber(amount) || amount < 0) throw refuse('bad_amount', 'HMRC take amounts in pounds, 0 or more.');
  return amount;
}

/**
 * This goes by the order of the quarters, not by when they were sent: a July update sent again
 * after October's doesn't take its place.
 */
const lastUpdateOf = (host: Host, farm: string, { taxYear, quarters }: TaxYear) =>
  quarters.map(({ end }) => filed(host, farm, taxYear, `update ${end}`)).findLast((update) => update);

/** The year's tax, the steps that lead to it, and the return. */
export const itsaYearEnd = {
  itsaCalc: (host, { taxYear, final }, from) => {
    if (final) {
      const year = yearOver(host, from, taxYear);
      const status = yearEndOf(host, from.farm, year);
      if (status.missing.length) throw refuse('not_ready', `Still to do: ${status.missing.join(', ')}.`, 409);
      return { calculation: yearTax(from.farm, year, status) };
    }
    // Before the year's end an estimate is enough. Updates run from the start of the tax year, so
    // the last one holds the earlier quarters too and nothing is added up.
    const update = lastUpdateOf(host, from.farm, yearOf(host, from, taxYear));
    if (!update) throw refuse('no_update', "Send this tax year's first update, then HMRC can work it out.", 409);
    return { calculation: taxDue(update.body) };
  },

  itsaFinal: (host, { taxYear, calculationId, declaration, amend }, from) => {
    const year = yearOver(host, from, taxYear);
    const sent = filed(host, from.farm, taxYear, 'return');
    // This must come before the next check, which would refuse the repeat of a request that had
    // succeeded.
    if (sent?.body.calculationId === calculationId) return { amended: amend }; // one request may arrive twice
    if (sent && !amend)
      throw refuse('sent', 'HMRC already has your return for that year. Look at it again first.', 409);
    if (declaration !== true) throw refuse('not_declared', 'Tick the declaration first.');
    // The tax is worked out again here, and its id must match the one the farmer saw. A change to
    // the answers or books in between can't slip into the return.
    const status = yearEndOf(host, from.farm, year);
    const calculation = yearTax(from.farm, year, status);
    if (status.missing.length || calculation.calculationId !== calculationId)
      throw refuse('changed', 'Something has changed since this tax was worked out. Work it out again first.', 409);
    file(host, from.farm, taxYear, 'return', calculation);
    return { amended: !!sent };
  },

  itsaYeStatus: (host, { taxYear }, from) => yearEndOf(host, from.farm, yearOver(host, from, taxYear)),

  itsaYeAccounting: (host, { taxYear }, from) => {
    // The body is empty because the filing itself is the answer.
    file(host, from.farm, yearOver(host, from, taxYear).taxYear, 'accounting', {});
    return {};
  },

  itsaYePeriods: (host, { taxYear }, from) => {
    if (!yearEndOf(host, from.farm, yearOver(host, from, taxYear)).periods.aligned)
      throw refuse('not_aligned', 'Your accountant has to send the return for that accounts year.');
    file(host, from.farm, taxYear, 'periods', {});
    return {};
  },

  itsaYeAdjust: (host, { taxYear, fingerprint: shown }, from) => {
    const year = yearOver(host, from, taxYear);
    if (!filed(host, from.farm, taxYear, `update ${year.end}`))
      throw refuse('no_update', 'Send the last quarterly update first.', 409);
    const { profit, fingerprint } = yearFigures(host, from.farm, year);
    // The profit that is kept comes from the host's own sums; the request brings just the
    // fingerprint of what was shown.
    if (fingerprint !== shown)
      throw refuse('changed', 'Your books have changed since these were worked out. Check them, then send.', 409);
    file(host, from.farm, taxYear, 'adjustments', { profit, fingerprint });
    return {};
  },

  itsaYeLosses: (host, { taxYear, broughtForward, choice, carryBackIncomeTax, carryBackClass4 }, from) => {
    const { adjustments, losses } = yearEndOf(host, from.farm, yearOver(host, from, taxYear));
    if (!adjustments.sentAt) throw refuse('no_adjustments', 'Send the year-end adjustments first.', 409);
    // A year without a loss may leave the choice out.
    if (losses.thisYear > 0 && !choice) throw refuse('no_choice', "Say what should happen to this year's loss.");
    // The size of the loss is taken from the status, not from the request. The carry-back sums are
    // kept for the choice 'back' alone, and then both are required.
    file(host, from.farm, taxYear, 'losses', {
      ...{ thisYear: losses.thisYear, broughtForward: pounds(broughtForward), choice },
      ...(choice === 'back' && {
        carryBackIncomeTax: pounds(carryBackIncomeTax),
        carryBackClass4: pounds(carryBackClass4),
      }),
    });
    return {};
  },

  itsaYeOther: (host, { taxYear, answer }, from) => {
    if (!['none', 'added', 'not_added'].includes(answer)) throw refuse('bad_answer', 'Pick one of the three answers.');
    file(host, from.farm, yearOver(host, from, taxYear).taxYear, 'otherIncome', answer);
    return {};
  },

  itsaYeRefunded: (host, { taxYear, amount }, from) => {
    // A farmer who got nothing back sends 0, which is filed like any other sum.
    file(host, from.farm, yearOver(host, from, taxYear).taxYear, 'refunded', { amount: pounds(amount) });
    return {};
  },
} satisfies Partial<Acts<IncomeTaxActions>>;
