import { fmtMoney } from '@/lib/base/format';

/** A profit in whole pounds; a loss has its minus sign even where it rounds to nothing. */
export const profitFigure = (net: number) =>
  (net < 0 ? '−' : '') + fmtMoney(Math.round(Math.abs(net))).replace('.00', '');

/** How much of its track a bar fills: the larger sum all of it, and what there is of the other can always be seen. */
export function barPercent(amount: number, moneyIn: number, moneyOut: number) {
  if (amount <= 0) return 0;
  return Math.max(2, (amount / Math.max(1, moneyIn, moneyOut)) * 100);
}
