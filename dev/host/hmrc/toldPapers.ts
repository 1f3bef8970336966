import { sumOf } from '@/lib/base/money';
import type { VatLine } from '@/lib/books/vat/returns';
import { normName } from '@/lib/money/totals/billsPaid';
import type { Row } from '@/lib/store/schema';
import type { VatBooks } from './vatPapers';

/** A paper as a VAT return told it, on the day that it counted there. */
export type ToldPaper = Pick<VatLine, 'kind' | 'id' | 'who' | 'date'> & { total: number };

export const toldPaper = ({ kind, id, who, date, net, vat }: VatLine): ToldPaper => ({
  ...{ kind, id, who, date },
  total: sumOf([net, vat]),
});

const keyOf = ({ kind, id }: Pick<ToldPaper, 'kind' | 'id'>) => `${kind} ${id}`;
const looksOf = ({ kind, who, date, total }: ToldPaper) => [kind, normName(who), date, total].join(' ');

/**
 * Knows the papers that other returns have told. One that the farmer deleted since may still stand in the books as its
 * bill or receipt, which `bills` and `receipts` are there to find; or as a copy, or put in anew, which looks the same.
 */
export function toldPapers({ bills, receipts, invoices, moneyIn }: VatBooks, told: readonly ToldPaper[]) {
  const rows = Object.entries({ bill: bills, receipt: receipts, invoice: invoices, money: moneyIn });
  const there = new Set(rows.flatMap(([kind, ofKind]) => ofKind.map(({ id }) => keyOf({ kind, id }))));
  const deleted = told.filter((paper) => !there.has(keyOf(paper)));
  const keys = new Set(told.map(keyOf));
  const looks = new Set(deleted.map(looksOf));
  return {
    isTold: (paper: ToldPaper) => keys.has(keyOf(paper)) || looks.has(looksOf(paper)),
    bills: deleted.filter(({ kind }) => kind === 'bill').map(asBill),
    receipts: deleted.filter(({ kind }) => kind === 'receipt').map(asReceipt),
  };
}

const asBill = ({ id, who: payee, total: amount, date }: ToldPaper) =>
  ({ id, payee, amount, billedOn: date, createdAt: date, confirmed: 1 }) as Row<'bills'>;

const asReceipt = ({ id, who: supplier, total, date }: ToldPaper) =>
  ({ id, supplier, total, spentAt: date, createdAt: date }) as Row<'receipts'>;
