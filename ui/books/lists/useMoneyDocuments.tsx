import { useState, type ReactNode } from 'react';
import type { BillRecord } from '@/lib/store/money/bills';
import type { InvoiceRecord } from '@/lib/store/money/invoices';

/** What the money lists do with a bill or invoice beyond the phone's own records. */
export function useMoneyDocuments() {
  const [opening] = useState<string | null>(null);
  const [sendingAgain] = useState<string | null>(null);
  const viewBill = async (_bill: BillRecord) => {};
  const viewInvoice = async (_invoice: InvoiceRecord) => {};
  const moreFor = async (_invoice: InvoiceRecord) => {};
  const showPhoto = (_uri: string) => {};
  const viewer: ReactNode = null;
  return { opening, sendingAgain, viewBill, viewInvoice, moreFor, showPhoto, viewer };
}
