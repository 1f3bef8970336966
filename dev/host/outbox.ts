import { createHash } from 'node:crypto';
import { fmtMoney } from '@/lib/base/format';
import { html } from '@/lib/base/html';
import { sumOf } from '@/lib/base/money';
import { Refused } from '@/lib/link/failures';
import { storedFile } from '@/lib/link/request';
import type { SendInvoice } from '@/lib/money/invoiceSending';
import { isAddress } from '@/lib/money/mailServers';
import { keepFile } from './files';
import { first, type Asker, type Host } from './host';

/** An e-mail that would have gone to a customer. */
export type OutgoingMail = {
  sentAt: string;
  /** The farm's code. A farm that is closed leaves its mails here: what went out can't be taken back. */
  sender: string;
  recipient: string;
  subject: string;
  body: string;
  /** The path of the attached PDF. */
  attached: string | null;
};

/**
 * Puts an invoice into the outbox. A phone that got no answer sends it again: the same invoice is answered as the first
 * time and doesn't go twice. Its number alone doesn't tell, since two phones without signal may take the same one.
 */
export function mailInvoice(host: Host, invoice: SendInvoice['ask'], { phone, farm }: Asker): SendInvoice['reply'] {
  const { to, customerName, farmName = 'Tavrel', items, note = '', invoiceNumber, pdfBase64 } = invoice;
  if (!isAddress(to)) throw new Refused(422, { error: "That email address doesn't look right" });
  const sign = createHash('sha256')
    .update(JSON.stringify([phone, invoiceNumber, to, items]))
    .digest('hex');
  const before = first<{ reply: string }>(host.db, 'SELECT reply FROM outbox WHERE sign = ?', sign);
  if (before) return JSON.parse(before.reply);

  const total = sumOf(items.flatMap(({ amount, vat }) => [amount, vat]));
  const name = `${invoiceNumber}-${sign.slice(0, 8)}.pdf`;
  const docPath = pdfBase64 ? keepFile(host, farm, name, Buffer.from(pdfBase64, 'base64')) : null;
  const lines = items.map(({ description, amount }) => `${description}: ${fmtMoney(amount)}`);
  const body = [`Dear ${customerName},`, ...lines, `To pay: ${fmtMoney(total)}`, note].filter(Boolean).join('\n');
  const reply = { invoiceNumber, total, ...(docPath && farm && { docPath }) };
  host.db
    .prepare('INSERT INTO outbox VALUES (?, ?, ?, ?, ?, ?, ?, ?)')
    .run(
      sign,
      new Date().toISOString(),
      farm,
      to,
      `Invoice ${invoiceNumber} from ${farmName}`,
      body,
      docPath,
      JSON.stringify(reply),
    );
  return reply;
}

/** The first to go first. */
export const outboxOf = ({ db }: Host) =>
  db
    .prepare('SELECT sentAt, sender, recipient, subject, body, attached FROM outbox ORDER BY rowid')
    .all() as OutgoingMail[];

/** What would have gone out, to read in a browser; the latest first. */
export function outboxPage(host: Host) {
  const mails = outboxOf(host).reverse();
  return html`<!doctype html>
    <meta name="viewport" content="width=device-width" />
    <title>Outbox</title>
    <body style="font: 16px sans-serif; margin: 24px">
      <h1>Outbox</h1>
      <p>${mails.length ? 'None of this was sent to anyone.' : 'Nothing yet.'}</p>
      ${mails.map(
        ({ sentAt, sender, recipient, subject, body, attached }) =>
          html`<hr />
            <h2>${subject}</h2>
            <p>To ${recipient}, ${sentAt}</p>
            <pre>${body}</pre>
            ${attached && html`<a href="${storedFile(attached, sender)}">PDF</a>`}`,
      )}
    </body>`.markup;
}
