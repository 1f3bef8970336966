import { first, type Host } from './host';
import { recordsOf } from './play';

/** The next invoice number of a farm: above what its phone has used, and above all that the farm's phones have sent. */
export function takeInvoiceNumber(host: Host, farm: string, atLeast: number) {
  const last = first<{ seq: number }>(host.db, 'SELECT seq FROM invoice_numbers WHERE farm = ?', farm)?.seq ?? 0;
  const sent = recordsOf(host, farm, 'invoices').map(({ number }) => Number(/^INV-(\d+)$/.exec(number)?.[1] ?? 0));
  const seq = Math.max(last, atLeast, ...sent) + 1;
  host.db.prepare('INSERT OR REPLACE INTO invoice_numbers (farm, seq) VALUES (?, ?)').run(farm, seq);
  return seq;
}
