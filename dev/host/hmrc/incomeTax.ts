/*
 * Answers the app's Income Tax actions in place of HMRC, from the farm's own books and from what
 * it filed before. A quarter is first drafted and then submitted, and both go through `quarterOf`,
 * so that the fingerprint shown with the draft can be compared with the books at sending. Filed
 * updates and returns are what later turn obligations from open to fulfilled. The year-end actions
 * are spread in at the end.
 */
import { addDays } from '@/lib/base/days';
import type { IncomeTaxActions } from '@/lib/books/incomeTax/itsa';
import type { Asker, Host } from '../host';
import { todayOf } from '../play';
import { businessOf, refuse, type Acts } from './actions';
import { file, filed } from './itsaFilings';
import { itsaYearEnd } from './itsaYearEnd';
import { ninoOf, yearOf, yearsOf } from './itsaYears';
import { linkOf } from './signIn';
import { accountsFor, figuresOf, fingerprint } from './tradeFigures';

const DECLARATION =
  'The information I have provided is correct and complete to the best of my knowledge and belief. If I give false information I may have to pay financial penalties and face prosecution.';

/** A quarter's figures run from the beginning of its tax year. */
function quarterOf(host: Host, from: Asker, { taxYear, periodEnd }: { taxYear: string; periodEnd: string }) {
  const year = yearOf(host, from, taxYear);
  const quarter = year.quarters.find(({ end }) => end === periodEnd);
  if (!quarter) throw refuse('no_quarter', "HMRC doesn't want an update for that quarter.", 404);
  const figures = figuresOf(host, from.farm, year.start, quarter.end);
  // The quarter's last day goes into the fingerprint beside the figures, which ties it to that
  // quarter.
  return { quarter, figures, isLast: quarter.end === year.end, fingerprint: fingerprint(periodEnd, figures) };
}

/** Income Tax as HMRC's test service has it. */
export const incomeTax: Acts<IncomeTaxActions> = {
  itsaStatus: (host, _, { farm }) => {
    const { works, hasItsa } = linkOf(host, farm);
    const { businessType = '' } = businessOf(host, farm);
    return {
      ...{ soleTrader: businessType === 'sole', businessType, nino: ninoOf(host, farm) },
      ...{ connected: works, hasScope: hasItsa, sandbox: true, finalInApp: true, declaration: DECLARATION },
    };
  },

  itsaSetNino: (host, { nino }, { farm }) => {
    // Spaces and small letters are forgiven: 'ab123456c' is matched in five parts and kept as 'AB
    // 12 34 56 C'.
    const parts = /^([A-Z]{2})(\d\d)(\d\d)(\d\d)([A-D])$/.exec(String(nino).replace(/\s/g, '').toUpperCase());
    if (!parts)
      throw refuse('bad_nino', "That isn't a National Insurance number: two letters, six numbers, then A, B, C or D.");
    file(host, farm, '', 'nino', parts.slice(1).join(' '));
    return {};
  },

  itsaObligations: (host, _, from) => {
    const years = yearsOf(host, from);
    const statusOf = (isSent: boolean) => (isSent ? 'fulfilled' : 'open');
    const quarters = years
      .flatMap((year) => year.quarters)
      .map((quarter) => {
        // The filing's name has to match the one that `itsaSubmit` writes, or a sent quarter would
        // stay open.
        const received = filed(host, from.farm, quarter.taxYear, `update ${quarter.end}`)?.at.slice(0, 10);
        return { ...quarter, status: statusOf(!!received), received };
      });
    return {
      quarters,
      years: years.map(({ taxYear, end, due }) => {
        const declaredFromTavrel = !!filed(host, from.farm, taxYear, 'return');
        return { taxYear, end, due, status: statusOf(declaredFromTavrel), declaredFromTavrel };
      }),
    };
  },

  itsaDraft: (host, asked, from) => {
    const { quarter, figures, isLast, fingerprint } = quarterOf(host, from, asked);
    // The adjustments belong to the whole year, so they come with the quarter that ends it;
    // earlier ones get an empty list.
    const lines = isLast ? accountsFor(host, from.farm, quarter.end).adjustments : [];
    return { update: { ...figures, lines, yearEnd: isLast, fingerprint } };
  },

  itsaSubmit: (host, asked, from) => {
    const { quarter, figures, ...draft } = quarterOf(host, from, asked);
    // Days are compared as text, which works for year-month-day. A quarter ending 2026-07-05 is
    // taken from 2026-06-25.
    if (todayOf(host) < addDays(quarter.end, -10)) throw refuse('too_early', "HMRC don't take that update yet.");
    // The figures are worked out afresh above, so a receipt added since the draft stops the
    // sending here and nothing is filed.
    if (draft.fingerprint !== asked.fingerprint)
      throw refuse('changed', 'Your books have changed since these figures were worked out. Check them, then send.');
    file(host, from.farm, quarter.taxYear, `update ${quarter.end}`, figures);
    return {};
  },

  ...itsaYearEnd,
};
