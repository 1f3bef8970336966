/*
 * Draws up to three notes on a VAT return, each only when there is something to tell.
 */
import { fmtMoney } from '@/lib/base/format';
import type { VatDraft } from '@/lib/books/vat/returns';
import { lateWords } from '@/lib/books/vat/vatWords';
import { Body } from '@/ui/kit/text';

/** What of the books a return leaves out, takes without VAT, or has from earlier periods. */
export const VatNotes = ({ vat, start }: { vat: VatDraft; start: string }) => {
  // Both are sums of money. They are tested with `> 0` because a bare 0 before `&&` would itself
  // be rendered, and React Native throws on a number outside a Text.
  const { outsideScope, marketDeductions } = vat.notes;
  const late = lateWords(vat, start);
  return (
    <>
      {late && <Body>{late}</Body>}
      {outsideScope > 0 && (
        <Body>{`${fmtMoney(outsideScope)} of delinked, scheme and compensation money isn't a sale for VAT, so it's left out.`}</Body>
      )}
      {marketDeductions > 0 && (
        <Body>{`Market deductions of ${fmtMoney(marketDeductions)} are in with no VAT claimed. If the market's statement shows VAT, add it as a bill and it's claimed back.`}</Body>
      )}
    </>
  );
};
