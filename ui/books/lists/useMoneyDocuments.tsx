import { router } from 'expo-router';
import { useState } from 'react';
import { openBill, type Shown } from '@/lib/books/lists/billDocument';
import { openInvoice } from '@/lib/books/lists/invoiceDocument';
import { choose } from '@/lib/device/dialogs';
import type { BillRecord } from '@/lib/store/money/bills';
import type { InvoiceRecord } from '@/lib/store/money/invoices';
import { useMaking } from '@/ui/useMaking';
import { PhotoViewer } from './PhotoViewer';
import { useFollowUp } from './useFollowUp';
import { useTickOff } from './useTickOff';

/**
 * What the money lists do with a bill or invoice beyond the phone's own records, and what they ask first. `viewer` lies over
 * them: a photo, or the question for the day on which something was paid.
 */
export function useMoneyDocuments() {
  const { busy: opening, make: open } = useMaking<string>("Couldn't open it");
  const [photo, showPhoto] = useState<string | null>(null);
  const { markPaid, question } = useTickOff();
  const followUp = useFollowUp(markPaid);
  const pdf = useMaking<string>("Couldn't make the PDF"); // of a month, by its key

  const viewBill = async (bill: BillRecord) => {
    let shown: Shown = null;
    await open(bill.id, async () => (shown = await openBill(bill)));
    await show(bill, shown);
  };
  const show = async (bill: BillRecord, shown: Shown) => {
    if (shown && 'photo' in shown) showPhoto(shown.photo);
    if (!shown || !('lacks' in shown)) return;
    const notNow = { label: 'Not now', style: 'cancel' } as const;
    if ((await choose('Nothing to show', shown.lacks, [notNow, 'Edit'])) === 'Edit')
      router.push({ pathname: '/new/bill', params: { edit: bill.id } });
  };
  return {
    ...followUp,
    markPaid,
    pdf,
    opening,
    viewBill,
    viewInvoice: (invoice: InvoiceRecord) => open(invoice.id, () => openInvoice(invoice)),
    showPhoto: (uri: string) => showPhoto(uri),
    viewer: (
      <>
        {question}
        {photo && <PhotoViewer uri={photo} onClose={() => showPhoto(null)} />}
      </>
    ),
  };
}
