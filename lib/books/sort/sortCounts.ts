import { fmtCount, fmtMoney } from '@/lib/base/format';
import { countToRefile, countVatToFill } from '@/lib/store/money/bookChecks';
import { duplicateReceipts } from '@/lib/store/money/duplicates';
import { invoicesToFile } from '@/lib/store/money/invoices';

/** What would make the books wrong, in figures. */
export type SortCounts = {
  /** Receipts and bills filed under Other, and what they come to. */
  other: number;
  otherTotal: number;
  /** Copies of receipts, without the first of each. */
  dups: number;
  /** Invoices that count as plain sales. */
  invoices: number;
  /** Receipts and bills without a VAT amount. */
  vat: number;
};

export async function countToSort(): Promise<SortCounts> {
  const [unfiled, groups, invoices, vat] = await Promise.all([
    countToRefile(),
    duplicateReceipts(),
    invoicesToFile(),
    countVatToFill(),
  ]);
  return {
    other: unfiled.count,
    otherTotal: unfiled.total,
    dups: groups.reduce((copies, { receipts }) => copies + receipts.length - 1, 0),
    invoices: invoices.length,
    vat,
  };
}

/** What the farmer is told of it first, in two lines; null when there is nothing to sort. */
export function sortNudge({ other, otherTotal, dups, invoices, vat }: SortCounts) {
  const copies = dups === 1 ? '1 receipt looks like a copy' : `${dups} receipts look like copies`;
  if (dups && other) return [copies, `And ${fmtMoney(otherTotal)} under Other. Let Tovo sort it out ›`] as const;
  if (dups) return [copies, 'Counted more than once. Sort it out ›'] as const;
  if (other)
    return [`${fmtMoney(otherTotal)} is filed under Other`, 'Let Tovo sort it into the right places ›'] as const;
  if (invoices)
    return [
      `${fmtCount(invoices, 'invoice')} not sorted`,
      'The books can only call them "a sale". Say what they were ›',
    ] as const;
  if (vat) return [`${vat} with no VAT filled in`, "You can't claim back VAT the books don't know about ›"] as const;
  return null;
}
