import { toIsoDay } from '@/lib/base/format';
import type { BillRecord } from '@/lib/store/money/bills';
import { bookDay } from '@/lib/store/money/bookDay';
import type { InvoiceRecord } from '@/lib/store/money/invoices';

type Paid =
  | Pick<BillRecord, 'paidOn' | 'billedOn' | 'dueDate' | 'createdAt'>
  | Pick<InvoiceRecord, 'paidOn' | 'sentAt' | 'createdAt'>;

/**
 * The day on which a bill or an invoice was paid, which decides the month in which the accountant gets it. Where nobody said
 * when, the day on it stands in, or the one it was due.
 */
export function dayPaid(paper: Paid) {
  const own = 'sentAt' in paper ? paper.sentAt : (toIsoDay(paper.billedOn) ?? paper.dueDate);
  return toIsoDay(paper.paidOn) ?? bookDay(own, paper);
}
