import { fmtCount } from '@/lib/base/format';
import { readInvoiceLists } from '@/lib/books/lists/invoiceLists';
import type { InvoiceTab } from '@/lib/books/lists/tabs';
import type { InvoiceRecord } from '@/lib/store/money/invoices';
import { ListScreen } from '@/ui/kit/ListScreen';
import type { Piece } from '@/ui/kit/pieces';
import { useRecords } from '@/ui/useRecords';
import { ForAccountant } from './ForAccountant';
import { inPlace } from './inPlace';
import { PaidInvoice, UnpaidInvoice } from './InvoiceCards';
import { ListHead, None, NothingYet } from './ListHead';
import { useMonths } from './Months';
import { useInSight } from './useInSight';
import { useMoneyDocuments } from './useMoneyDocuments';

/** The farm's invoices: those that nobody has paid yet, and the others by month. */
export function InvoiceLists({ tab }: { tab: InvoiceTab | null }) {
  const records = useRecords(readInvoiceLists);
  const { opening, viewInvoice, moreFor, pdf, viewer } = useMoneyDocuments();
  const { list, line, bring } = useInSight();
  const inMonths = useMonths({ list, line, bring });
  const { data, coming } = records;

  const pieces = (): Piece[] => {
    if (!data || !tab) return [];
    const view = (invoice: InvoiceRecord) => ({
      opening: opening === invoice.id,
      onView: () => viewInvoice(invoice),
    });
    if (tab === 'due')
      return data.unpaid.map(
        inPlace((invoice) => <UnpaidInvoice invoice={invoice} {...view(invoice)} onMore={() => moreFor(invoice)} />),
      );
    return inMonths(data.months, {
      about: ({ length }) => fmtCount(length, 'invoice'),
      row: (invoice) => <PaidInvoice invoice={invoice} {...view(invoice)} />,
      foot: (month) => <ForAccountant kind="invoices" month={month} pdf={pdf} />,
    });
  };
  const shown = pieces();

  return (
    <>
      <ListScreen
        heavy
        ref={list}
        records={{ ...records, data: data && shown }}
        header={
          <ListHead
            tab={tab ?? 'paid'}
            tabs={[
              { key: 'due', label: 'Unpaid', count: coming ? undefined : data?.unpaid.length },
              { key: 'paid', label: 'Paid by month' },
            ]}
            heading={shown.length ? (tab === 'due' ? 'Waiting to be paid' : 'Paid invoices, by month') : undefined}
          />
        }
        empty={
          <>
            {tab === 'due' && <None title="Everyone's paid ✓" />}
            {tab === 'paid' && !data?.nothing && (
              <None>No paid invoices yet. Mark one paid and it's filed here by month.</None>
            )}
            {data?.nothing && (
              <NothingYet
                title="No invoices yet"
                about="Send one and it's filed here, with a chase button if it goes quiet."
                button="Send an invoice"
                href="/new/invoice"
              />
            )}
          </>
        }
      >
        {({ draw }) => draw()}
      </ListScreen>
      {viewer}
    </>
  );
}
