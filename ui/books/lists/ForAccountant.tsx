import type { MonthGroup } from '@/lib/books/lists/byMonth';
import type { PaidItem } from '@/lib/money/paidMonth';
import type { InvoiceRecord } from '@/lib/store/money/invoices';
import { BigButton } from '@/ui/kit/BigButton';

type Props = { kind: 'paid'; month: MonthGroup<PaidItem> } | { kind: 'invoices'; month: MonthGroup<InvoiceRecord> };

/** What an open month offers for the accountant. */
export const ForAccountant = (_: Props) => (
  <>
    <BigButton title="PDF for your accountant" />
    <BigButton title="Send as a plain list" variant="ghost" />
  </>
);
