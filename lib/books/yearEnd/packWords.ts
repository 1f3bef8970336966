import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import type { YearEndPack } from './yearEndPack';

/** The profit that a year's accounts come to, and what it is called. */
export const packProfit = ({ type, adjustedProfit = 0, taxableProfit = 0 }: YearEndPack) =>
  type === 'company'
    ? { label: 'Profit for the year', profit: adjustedProfit }
    : { label: 'Taxable profit', profit: taxableProfit };

/** £950.00 in the books, plus £120.00 change in stock, less £400.00 on machines and kit. To 5 Apr 2026. */
export function packSum({ type, books, stock: { stockChange }, capital, to }: YearEndPack) {
  const change = `${stockChange >= 0 ? 'plus' : 'less'} ${fmtMoney(Math.abs(stockChange))} change in stock`;
  const kit = type === 'company' ? '' : `, less ${fmtMoney(capital.aia)} on machines and kit`;
  return `${fmtMoney(books.profit)} in the books, ${change}${kit}. To ${dayWords(to)}.`;
}
