import { useState } from 'react';
import { invoiceSoFar, underScheme, type InvoiceAnswers } from '@/lib/money/invoice/invoiceForm';
import { defaultPct, type InvoiceLineDraft } from '@/lib/money/invoice/invoiceLines';
import { listJobRates, type JobRateRecord } from '@/lib/store/land/jobRates';
import { getBusinessDetails } from '@/lib/store/money/business';
import { listCustomers, type CustomerRecord } from '@/lib/store/money/customers';
import { listInvoices, type InvoiceRecord } from '@/lib/store/money/invoices';
import { getVatScheme, type VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';

/** An invoice being made: its answers, the farm's records that bear on it, and what it comes to so far. */
export function useInvoice(start: InvoiceAnswers) {
  const form = useAnswers(start);
  const { data: known } = useRecords(getVatScheme);
  const { data: customers = NO_CUSTOMERS } = useRecords(listCustomers);
  const { data: invoices = NO_INVOICES } = useRecords(listInvoices);
  const { data: rates = NO_RATES } = useRecords(listJobRates);
  const { data: business, coming } = useRecords(getBusinessDetails);

  const [wasKnown, setWasKnown] = useState<VatScheme>();
  if (known && known !== wasKnown) {
    setWasKnown(known);
    form.answer((was) => underScheme(was, known));
  }
  const scheme = known ?? 'registered';
  const vatPct = defaultPct(scheme);
  const setLine = (i: number, changes: Partial<InvoiceLineDraft>) =>
    form.answer(({ lines }) => ({ lines: lines.map((line, at) => (at === i ? { ...line, ...changes } : line)) }));

  const records = { scheme, customers, invoices };
  return { ...form, setLine, ...records, rates, business, coming, vatPct, soFar: invoiceSoFar(form.answers, records) };
}
export type Invoice = ReturnType<typeof useInvoice>;

const NO_CUSTOMERS: readonly CustomerRecord[] = [];
const NO_INVOICES: readonly InvoiceRecord[] = [];
const NO_RATES: readonly JobRateRecord[] = [];
