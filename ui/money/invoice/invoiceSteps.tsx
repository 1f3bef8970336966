import { invoiceQuestions, type InvoiceQuestion } from '@/lib/money/invoice/invoiceForm';
import type { WizardStep } from '@/ui/kit/Steps';
import { InvoiceBooks } from './InvoiceBooks';
import { InvoiceCustomer } from './InvoiceCustomer';
import { InvoiceLines } from './InvoiceLines';
import type { Invoice } from './useInvoice';

const BODIES: Record<InvoiceQuestion['key'], (invoice: Invoice) => WizardStep['body']> = {
  who: (invoice) => <InvoiceCustomer {...invoice} />,
  what: (invoice) => <InvoiceLines {...invoice} />,
  extra: (invoice) => <InvoiceBooks {...invoice} />,
};

/** The questions about an invoice, before it is checked and sent. */
export const invoiceSteps = (invoice: Invoice): WizardStep[] =>
  invoiceQuestions(invoice.soFar, invoice, invoice.rates.length > 0).map((question) => ({
    ...question,
    body: BODIES[question.key](invoice),
  }));
