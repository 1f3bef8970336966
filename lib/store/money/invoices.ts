import { todayIso } from '@/lib/base/days';
import { fmtInvoiceNumber } from '@/lib/base/format';
import { readList, readObject } from '@/lib/base/json';
import { sumOf, wholePence } from '@/lib/base/money';
import { save, select, selectOne, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { metaOrNone, setMeta } from '@/lib/store/meta';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type InvoiceRecord = Row<'invoices'>;

/** One line of an invoice; `amount` is without VAT, and all sums are in pounds. */
export type InvoiceLine = {
  description: string;
  detail?: string;
  amount: number;
  vat: number;
  vatPct: number;
  qty: number | null;
  unit: string | null;
  rate: number | null;
  field: string | null;
};

/** The work that an invoice is for, and when it is to be paid. */
export type InvoiceJob = {
  workFrom?: string;
  workTo?: string;
  fields?: { name: string; parcelRef?: string; crop?: string; areaHa: number | null }[];
  due?: string;
  customerAddress?: string;
  holdingNumber?: string;
};

type SentInvoice = Pick<InvoiceRecord, 'number' | 'recipient'> &
  Partial<
    Pick<InvoiceRecord, 'id' | 'customerName' | 'total' | 'note' | 'docPath' | 'category' | 'enterprise' | 'sentAt'>
  > & {
    items?: InvoiceLine[] | null;
    job?: InvoiceJob | null;
  };

/** Records an invoice that the service host has sent: today, unless told otherwise. */
export const addInvoiceRec = ({ items, job, total = null, ...invoice }: SentInvoice, open?: Db) =>
  save(async (db) => {
    const vat = items?.length ? linesVat(items) : null;
    await insert(db, 'invoices', {
      id: id(),
      sentAt: todayIso(),
      ...invoice,
      total,
      vat,
      net: total === null ? null : wholePence(total - (vat ?? 0)),
      items: items?.length ? JSON.stringify(items) : null,
      job: job ? JSON.stringify(job) : null,
      paid: 0,
      createdAt: nowIso(),
    });
  }, open);

export const setInvoiceDocPath = (invoiceId: string, docPath: string, open?: Db) =>
  save((db) => update(db, 'invoices', invoiceId, { docPath }), open);

export const getInvoice = async (invoiceId: string, open?: Db) =>
  (await selectOne<InvoiceRecord>(open, 'SELECT * FROM invoices WHERE id = ?', invoiceId)) ?? null;

/** Unpaid ones first, then those last sent. */
export const listInvoices = (open?: Db) =>
  select<InvoiceRecord>(open, 'SELECT * FROM invoices ORDER BY paid, sentAt DESC');

/** Invoices that still count as plain sales, those last sent first. */
export const invoicesToFile = (open?: Db) =>
  select<InvoiceRecord>(
    open,
    `SELECT * FROM invoices WHERE total IS NOT NULL AND COALESCE(category, '') IN ('', 'invoiced')
     ORDER BY sentAt DESC`,
  );

export const deleteInvoice = (invoiceId: string, open?: Db) => save((db) => forgetRow('invoices', invoiceId, db), open);

/** Who an invoice went to. */
export const customerOf = ({ customerName, recipient }: Pick<InvoiceRecord, 'customerName' | 'recipient'>) =>
  customerName || recipient;

export const invoiceLines = ({ items }: Pick<InvoiceRecord, 'items'>) => readList<InvoiceLine>(items);

const linesVat = (lines: InvoiceLine[]) => sumOf(lines.map((line) => Number(line?.vat) || 0));

/** An invoice's VAT: its own figure, or that of its lines where an older version stored none. */
export const invoiceVat = (invoice: Pick<InvoiceRecord, 'vat' | 'items'>) =>
  invoice.vat == null ? linesVat(invoiceLines(invoice)) : Number(invoice.vat) || 0;

export const invoiceJob = ({ job }: Pick<InvoiceRecord, 'job'>) => readObject<InvoiceJob>(job);

/** The last invoice number used on this phone; 0 before the first. */
export const getInvoiceSeq = async (open?: Db) => (await metaOrNone('invoiceSeq', open)) ?? 0;

export const setInvoiceSeq = (seq: number, open?: Db) => setMeta('invoiceSeq', seq, open);

/**
 * Has this phone's count come as far as the highest number in its records, where other phones' invoices are too, and gives
 * it: no number is sent twice.
 */
export const joinInvoiceSeq = (open?: Db) =>
  write(async (db) => {
    const sql = `SELECT MAX(CAST(SUBSTR(number, 5) AS INTEGER)) AS last FROM invoices WHERE number LIKE 'INV-%'`;
    const highest = (await selectOne<{ last: number | null }>(db, sql))?.last ?? 0;
    const seq = await getInvoiceSeq(db);
    if (highest <= seq) return seq;
    await setInvoiceSeq(highest, db);
    return highest;
  }, open);

/** Takes the next invoice number; no two takes get the same. */
export const nextInvoiceNumber = (open?: Db) =>
  write(async (db) => {
    const seq = (await joinInvoiceSeq(db)) + 1;
    await setInvoiceSeq(seq, db);
    return fmtInvoiceNumber(seq);
  }, open);
