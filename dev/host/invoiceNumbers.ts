import { first, type Host } from './host';
import { recordsOf } from './play';

/**
 * The next invoice number of a farm: above what its phone knows of, above all that its phones have in their records, and
 * above all that went out through here.
 */
export function takeInvoiceNumber(host: Host, farm: string, atLeast: number) {
  const recorded = recordsOf(host, farm, 'invoices').map(({ number }) => seqOf(number));
  return countTo(host, farm, Math.max(lastOf(host, farm), atLeast, ...recorded) + 1);
}

/** Notes that an invoice went out. A phone may have counted its number by itself, and sync it much later. */
export const noteInvoiceNumber = (host: Host, farm: string, number: string) =>
  countTo(host, farm, Math.max(lastOf(host, farm), seqOf(number)));

const seqOf = (number: string) => Number(/^INV-(\d+)$/.exec(number)?.[1] ?? 0);

const lastOf = ({ db }: Host, farm: string) =>
  first<{ seq: number }>(db, 'SELECT seq FROM invoice_numbers WHERE farm = ?', farm)?.seq ?? 0;

function countTo({ db }: Host, farm: string, seq: number) {
  db.prepare('INSERT OR REPLACE INTO invoice_numbers (farm, seq) VALUES (?, ?)').run(farm, seq);
  return seq;
}
