import { fmtCount, fmtMoney, fmtQty } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import { dayWords, nextDay, periodWords } from '../dateWords';
import type { VatBoxes, VatDraft, VatObligation } from './returns';

/** The boxes of a return, with what is behind each and whether it is in whole pounds. */
export const VAT_BOXES: readonly {
  box: number;
  key: keyof VatBoxes;
  label: string;
  from?: { list: 'sales' | 'purchases'; sum: 'vat' | 'net' };
  whole?: true;
}[] = [
  { box: 1, key: 'vatDueSales', label: 'VAT on sales', from: { list: 'sales', sum: 'vat' } },
  { box: 2, key: 'vatDueAcquisitions', label: 'VAT on EU goods (NI only)' },
  { box: 3, key: 'totalVatDue', label: 'Total VAT due' },
  {
    box: 4,
    key: 'vatReclaimedCurrPeriod',
    label: 'VAT reclaimed on purchases',
    from: { list: 'purchases', sum: 'vat' },
  },
  { box: 5, key: 'netVatDue', label: 'Difference' },
  {
    box: 6,
    key: 'totalValueSalesExVAT',
    label: 'Sales, without VAT',
    from: { list: 'sales', sum: 'net' },
    whole: true,
  },
  {
    box: 7,
    key: 'totalValuePurchasesExVAT',
    label: 'Purchases, without VAT',
    from: { list: 'purchases', sum: 'net' },
    whole: true,
  },
  { box: 8, key: 'totalValueGoodsSuppliedExVAT', label: 'Goods to the EU (NI only)', whole: true },
  { box: 9, key: 'totalAcquisitionsExVAT', label: 'Goods from the EU (NI only)', whole: true },
];

/** £12,345: pence are cut off, not rounded. */
export const wholePounds = (pounds: number) => `£${fmtQty(Math.trunc(pounds), 'each')}`;

/** What a return makes the farm owe HMRC; below zero HMRC owes the farm. */
export const owedBy = ({ totalVatDue, vatReclaimedCurrPeriod }: VatBoxes) =>
  sumOf([totalVatDue, -vatReclaimedCurrPeriod]);

export const countGaps = ({ holes }: Pick<VatDraft, 'holes'>) =>
  holes.vatUnknown.length + holes.billsToConfirm.length + holes.paidNoDate.length;

/** So much VAT a return may put right by itself. */
const MOST_PUT_RIGHT = 10_000;

/** Why a return holds papers from before its period, and what HMRC may want then; nothing where it holds none. */
export function lateWords({ sales, purchases }: Pick<VatDraft, 'sales' | 'purchases'>, start: string) {
  const claimed = purchases.map((line) => ({ ...line, vat: -line.vat }));
  const late = [...sales, ...claimed].filter(({ date }) => date < start);
  const count = new Set(late.map(({ kind, id }) => `${kind} ${id}`)).size;
  if (!count) return '';
  const which = `${fmtCount(count, 'sale or purchase', 'sales and purchases')} from before ${dayWords(start)}`;
  const why = `${which} ${count === 1 ? 'is' : 'are'} in here too: put in or changed since.`;
  const putRight = Math.abs(sumOf(late.map(({ vat }) => vat)));
  if (putRight <= MOST_PUT_RIGHT) return why;
  return `${why} That corrects ${fmtMoney(putRight)} of VAT. It's over ${wholePounds(MOST_PUT_RIGHT)}, so HMRC may want that reported separately.`;
}

/** All that HMRC is told, as one text: whoever declares it true has seen these figures. */
export const figuresOf = ({ owed, boxes }: VatDraft) =>
  JSON.stringify([owed, ...VAT_BOXES.map(({ key }) => boxes[key])]);

/** When a period's return is due, or can first be sent. */
export function dueWords({ end, due }: Pick<VatObligation, 'end' | 'due'>, today: string) {
  if (due < today) return `Was due ${dayWords(due)}`;
  return end < today ? `Due ${dayWords(due)}` : canBeSentFrom(end);
}

export const isWithHmrc = ({ start, end }: Pick<VatObligation, 'start' | 'end'>) =>
  `Your VAT return for ${periodWords(start, end)} is with HMRC.`;

export const canBeSentFrom = (end: string) => `Can be sent from ${dayWords(nextDay(end))}`;
