import { sumOf } from '@/lib/base/money';
import type { VatLine } from '@/lib/books/vat/returns';
import { normName } from '@/lib/money/totals/billsPaid';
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
 * Takes out of the farm's papers what other returns have told. `toldBills` and `toldReceipts` are the told ones with what
 * they said then, whatever became of them: their other half is found by them. One that was deleted may still be there as a
 * copy, or have been put in anew: `isAgain` knows it by its looks.
 */
export function withoutTold(books: VatBooks, told: readonly ToldPaper[]) {
  const keys = new Set(told.map(keyOf));
  const untold = <R extends { id: string }>(kind: string, rows: readonly R[]) =>
    rows.filter(({ id }) => !keys.has(keyOf({ kind, id })));

  const [bills, receipts] = [byId(books.bills), byId(books.receipts)];
  const toldBills = told
    .filter(({ kind }) => kind === 'bill')
    .map(({ id, who: payee, total: amount, date }) => {
      const { billedOn, createdAt } = bills.get(id) ?? { billedOn: date, createdAt: date };
      return { payee, amount, billedOn, createdAt, confirmed: 1 };
    });
  const toldReceipts = told
    .filter(({ kind }) => kind === 'receipt')
    .map(({ id, who: supplier, total, date }) => {
      const { spentAt, createdAt } = receipts.get(id) ?? { spentAt: date, createdAt: date };
      return { supplier, total, spentAt, createdAt };
    });

  const rows = { bill: bills, receipt: receipts, invoice: byId(books.invoices), money: byId(books.moneyIn) };
  const deleted = told.filter(({ kind, id }) => !rows[kind as keyof typeof rows].has(id));
  const looks = new Set(deleted.map(looksOf));
  return {
    bills: untold('bill', books.bills),
    receipts: untold('receipt', books.receipts),
    invoices: untold('invoice', books.invoices),
    moneyIn: untold('money', books.moneyIn),
    toldBills,
    toldReceipts,
    isAgain: (paper: ToldPaper) => looks.has(looksOf(paper)),
  };
}

const byId = <R extends { id: string }>(rows: readonly R[]) => new Map(rows.map((row) => [row.id, row]));
