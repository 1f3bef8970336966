import type { MonthGroup } from '@/lib/books/lists/byMonth';
import { shareInvoicesList, shareInvoicesPdf, sharePaidList, sharePaidPdf } from '@/lib/books/lists/monthDocuments';
import type { PaidItem } from '@/lib/money/paidMonth';
import type { InvoiceRecord } from '@/lib/store/money/invoices';
import { BigButton } from '@/ui/kit/BigButton';
import { useMaking } from '@/ui/useMaking';

type Props = { kind: 'paid'; month: MonthGroup<PaidItem> } | { kind: 'invoices'; month: MonthGroup<InvoiceRecord> };

/** What an open month offers for the accountant. */
export function ForAccountant({ kind, month }: Props) {
  const pdf = useMaking<'pdf'>("Couldn't make the PDF");
  const list = useMaking<'list'>("Couldn't share the list");
  const sharePdf = () => (kind === 'paid' ? sharePaidPdf(month) : shareInvoicesPdf(month));
  const shareList = () => (kind === 'paid' ? sharePaidList(month) : shareInvoicesList(month));
  return (
    <>
      <BigButton
        title={pdf.busy ? 'Making the PDF…' : 'PDF for your accountant'}
        disabled={!!pdf.busy}
        onPress={() => pdf.make('pdf', sharePdf)}
      />
      <BigButton title="Send as a plain list" variant="ghost" onPress={() => list.make('list', shareList)} />
    </>
  );
}
