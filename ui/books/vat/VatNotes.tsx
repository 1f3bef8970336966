import { fmtMoney } from '@/lib/base/format';
import type { VatDraft } from '@/lib/books/vat/returns';
import { Body } from '@/ui/kit/text';

/** What of the books a return leaves out, or takes without VAT. */
export const VatNotes = ({ notes: { outsideScope, marketDeductions } }: Pick<VatDraft, 'notes'>) => (
  <>
    {outsideScope > 0 && (
      <Body>{`${fmtMoney(outsideScope)} of delinked, scheme and compensation money isn't a sale for VAT, so it's left out.`}</Body>
    )}
    {marketDeductions > 0 && (
      <Body>{`Market deductions of ${fmtMoney(marketDeductions)} are in with no VAT claimed. If the market's statement shows VAT, add it as a bill and it's claimed back.`}</Body>
    )}
  </>
);
