import { createHash, randomUUID } from 'node:crypto';
import { fmtMoney } from '@/lib/base/format';
import { html } from '@/lib/base/html';
import { sumOf } from '@/lib/base/money';
import type { Remind, SendAgain } from '@/lib/books/lists/followUp';
import { Refused } from '@/lib/link/failures';
import { storedFile } from '@/lib/link/request';
import type { SendInvoice } from '@/lib/money/invoice/invoiceSending';
import { isAddress } from '@/lib/money/mail/mailServers';
import { keepFile, readFile } from './files';
import { first, type Asker, type Host } from './host';
import { noteInvoiceNumber } from './invoiceNumbers';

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
 * time and doesn't go twice. Its number alone doesn't tell, since phones that count by themselves may take the same.
 */
export function mailInvoice(host: Host, invoice: SendInvoice['ask'], { phone, farm }: Asker): SendInvoice['reply'] {
  const { to, customerName, farmName = 'Tavrel', items, note = '', invoiceNumber, pdfBase64 } = invoice;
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
  const subject = `Invoice ${invoiceNumber} from ${farmName}`;
  post(host, { sender: farm, recipient: to, subject, body, attached: docPath }, sign, reply);
  noteInvoiceNumber(host, farm, invoiceNumber);
  return reply;
}

/** Puts a mail into the outbox; by its sign the same one is known when it is asked for again. */
function post({ db }: Host, mail: Omit<OutgoingMail, 'sentAt'>, sign: string = randomUUID(), reply: object = {}) {
  const { sender, recipient, subject, body, attached } = mail;
  if (!isAddress(recipient)) throw new Refused(422, { error: "That email address doesn't look right" });
  db.prepare('INSERT INTO outbox VALUES (?, ?, ?, ?, ?, ?, ?, ?)').run(
    sign,
    new Date().toISOString(),
    sender,
    recipient,
    subject,
    body,
    attached,
    JSON.stringify(reply),
  );
}

/** Sends an invoice's document once more, each time it is asked to. */
export function mailAgain(host: Host, asked: SendAgain['ask'], { farm }: Asker): SendAgain['reply'] {
  const { to, customerName = 'customer', farmName = 'Tavrel', invoiceNumber, total } = asked;
  if ('docPath' in asked && !readFile(host, farm, asked.docPath))
    throw new Refused(404, { error: 'That document is no longer kept' });
  const attached = 'docPath' in asked ? asked.docPath : keepInvoice(host, farm, invoiceNumber, asked.pdfBase64);
  const subject = `Invoice ${invoiceNumber} from ${farmName}, again`;
  const body = `Dear ${customerName},\nTo pay: ${fmtMoney(total)}`;
  post(host, { sender: farm, recipient: to, subject, body, attached });
  return asked.joinCode ? { docPath: attached } : {};
}

export function mailReminder(host: Host, asked: Remind['ask'], { farm }: Asker): Remind['reply'] {
  const { to, customerName, invoiceNumber, total } = asked;
  const subject = `Invoice ${invoiceNumber} is still to be paid`;
  const body = `Dear ${customerName || 'customer'},\nTo pay: ${fmtMoney(total)}`;
  post(host, { sender: farm, recipient: to, subject, body, attached: null });
  return {};
}

/** Keeps an invoice's document. Phones that count by themselves may take the same number, so that doesn't name it. */
export function keepInvoice(host: Host, farm: string, invoiceNumber: string, pdfBase64: string) {
  const sign = createHash('sha256').update(pdfBase64).digest('hex').slice(0, 8);
  return keepFile(host, farm, `${invoiceNumber}-${sign}.pdf`, Buffer.from(pdfBase64, 'base64'));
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
