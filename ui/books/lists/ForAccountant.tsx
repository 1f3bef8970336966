import type { MonthGroup } from '@/lib/books/lists/byMonth';
import type { InvoiceItem } from '@/lib/books/lists/invoiceLists';
import { shareInvoicesList, shareInvoicesPdf, sharePaidList, sharePaidPdf } from '@/lib/books/lists/monthDocuments';
import type { PaidItem } from '@/lib/money/paidMonth';
import { BigButton } from '@/ui/kit/BigButton';
import { useMaking } from '@/ui/useMaking';

type Props = {
  /** The screen's own: a month that is closed or scrolled away meanwhile mustn't offer a second one. */
  pdf: ReturnType<typeof useMaking<string>>;
} & ({ kind: 'paid'; month: MonthGroup<PaidItem> } | { kind: 'invoices'; month: MonthGroup<InvoiceItem> });

/** What an open month offers for the accountant. */
export function ForAccountant({ kind, month, pdf }: Props) {
  const isMaking = pdf.busy === month.key;
  const list = useMaking<'list'>("Couldn't share the list");
  const sharePdf = () => (kind === 'paid' ? sharePaidPdf(month) : shareInvoicesPdf(month));
  const shareList = () => (kind === 'paid' ? sharePaidList(month) : shareInvoicesList(month));
  return (
    <>
      <BigButton
        title={isMaking ? 'Making the PDF…' : 'PDF for your accountant'}
        disabled={isMaking}
        onPress={() => pdf.make(month.key, sharePdf)}
      />
      <BigButton title="Send as a plain list" variant="ghost" onPress={() => list.make('list', shareList)} />
    </>
  );
}
