import { fmtCount, fmtShortDate } from '@/lib/base/format';
import { html } from '@/lib/base/html';
import { sumOf } from '@/lib/base/money';
import { printout, printedTable } from '@/lib/base/printout';
import { deleteFile, download, inCache, readBase64 } from '@/lib/device/files';
import { atMost } from '@/lib/link/atMost';
import { storedFile } from '@/lib/link/request';
import type { BillRecord } from '@/lib/store/money/bills';
import { latestFirst } from '@/lib/store/money/bookDay';
import type { ReceiptRecord } from '@/lib/store/money/receipts';
import { OUT } from './categories';
import { receiptsForBills } from './totals/billsPaid';
import { dayPaid } from './whenPaid';

/** A bill that was paid or a receipt, in the accountant's list of a month. */
export type PaidItem = {
  id: string;
  /** The day it was paid: YYYY-MM-DD, or empty. */
  date: string;
  name: string;
  /** A bill's reference, or what a receipt is booked under. */
  ref: string | null;
  vat: number | null;
  amount: number | null;
  /** A receipt whose bill is in the lists too: the bill carries the cost, of whatever month. */
  isForBill: boolean;
} & ({ kind: 'bill'; bill: BillRecord } | { kind: 'receipt'; receipt: ReceiptRecord });

const billItem = (bill: BillRecord): PaidItem => ({
  kind: 'bill',
  id: bill.id,
  date: dayPaid(bill),
  name: bill.payee,
  ref: bill.reference || null,
  vat: bill.vat,
  amount: bill.amount,
  isForBill: false,
  bill,
});

const receiptItem = (receipt: ReceiptRecord, isForBill: boolean): PaidItem => ({
  kind: 'receipt',
  id: receipt.id,
  date: receipt.spentAt,
  name: receipt.supplier,
  ref: OUT.find(({ key }) => key === receipt.category)?.label ?? (receipt.category || null),
  vat: receipt.vat,
  amount: receipt.total,
  isForBill,
  receipt,
});

/**
 * All that was paid, the latest first. Of the bills it wants those that aren't ticked off too: they may be what a receipt
 * is for, as the books see it.
 */
export function paidItems(
  bills: readonly BillRecord[],
  receipts: readonly ReceiptRecord[],
  billOf = receiptsForBills(receipts, bills),
) {
  return [
    ...bills.filter(({ paid }) => paid).map(billItem),
    ...receipts.map((receipt) => receiptItem(receipt, !!billOf.get(receipt)?.paid)),
  ].sort(latestFirst);
}

/** What an item comes to in its month's total. */
export const counted = (item: PaidItem, of: 'amount' | 'vat' = 'amount') => (item.isForBill ? 0 : (item[of] ?? 0));

/** Stands in place of an item's sum that isn't in the total. */
export const FOR_BILL = 'for the bill';

const pounds = (amount: number | null) => `£${(amount ?? 0).toFixed(2)}`;
const dayAndMonth = (date: string) => fmtShortDate(date).slice(0, 5);
const total = (items: readonly PaidItem[], of: 'amount' | 'vat') => sumOf(items.map((item) => counted(item, of)));

/** A month's list as plain text, to send in a message. */
export function paidPlainList(label: string, items: readonly PaidItem[]) {
  const vat = total(items, 'vat');
  return [
    `Tavrel — paid in ${label}: bills and receipts`,
    '',
    ...items.map((item) =>
      [
        dayAndMonth(item.date) || '--/--',
        item.kind === 'bill' ? 'Bill   ' : 'Receipt',
        item.name + (item.ref ? ` (${item.ref})` : ''),
        item.isForBill ? FOR_BILL : pounds(item.amount) + (item.vat ? ` inc ${pounds(item.vat)} VAT` : ''),
      ].join('  '),
    ),
    '',
    fmtCount(items.length, 'item'),
    `Total  ${pounds(total(items, 'amount'))}`,
    ...(vat > 0 ? [`VAT    ${pounds(vat)}`] : []),
  ].join('\n');
}

/** Each photo stands in the page with all its bytes. */
const MOST_PHOTOS = 40;

/** A month's list on paper, and a page for the photo of each receipt. */
export async function paidMonthPdfHtml(
  label: string,
  items: readonly PaidItem[],
  farmName: string,
  farmCode?: string | null,
) {
  const receipts = items.flatMap((item) => (item.kind === 'receipt' ? [item.receipt] : []));
  const first = receipts.slice(0, MOST_PHOTOS);
  const photos = await Promise.all(first.map((receipt) => photoAsDataUri(receipt, farmCode)));
  const vat = total(items, 'vat');
  const title = `${farmName || 'Tavrel'} — paid in ${label}`;
  const rows = items.map(
    (item) =>
      html`<tr>
        <td>${dayAndMonth(item.date)}</td>
        <td>${item.kind === 'bill' ? 'Bill' : 'Receipt'}</td>
        <td>${item.name}</td>
        <td>${item.ref}</td>
        <td class="sum">${counted(item, 'vat') ? pounds(item.vat) : ''}</td>
        <td class="sum">${item.isForBill ? FOR_BILL : item.amount === null ? '—' : pounds(item.amount)}</td>
      </tr>`,
  );
  const totals = html`<tr class="total">
    <td colspan="4">Total</td>
    <td class="sum">${vat > 0 && pounds(vat)}</td>
    <td class="sum">${pounds(total(items, 'amount'))}</td>
  </tr>`;
  return printout({
    title,
    margin: 7.4, // 28 px
    css: CSS,
    body: html`<h1>${title}</h1>
      <p class="about">${`Bills and receipts · ${fmtCount(items.length, 'item')}`}</p>
      ${printedTable(HEAD, [...rows, totals])}
      ${receipts.length > 0 && html`<p class="note">${aboutPhotos(receipts.length, photos)}</p>`}
      ${first.map(
        ({ supplier, spentAt, total: paid }, i) =>
          photos[i] &&
          html`<section>
            <h2>${[supplier, spentAt, paid !== null && pounds(paid)].filter(Boolean).join(' — ')}</h2>
            <img src="${photos[i]}" />
          </section>`,
      )}`,
  });
}

const HEAD = html`<tr>
  <th>Date</th>
  <th>Type</th>
  <th>Supplier</th>
  <th>Reference / category</th>
  <th class="sum">VAT</th>
  <th class="sum">Amount</th>
</tr>`;

function aboutPhotos(receipts: number, photos: readonly (string | null)[]) {
  const missing = photos.filter((photo) => !photo).length;
  return [
    'Photographs of each receipt follow. HMRC accept a legible image in place of the paper original where it shows all the required VAT detail (VAT Notice 700/21).',
    receipts > MOST_PHOTOS && `Photos shown for the first ${MOST_PHOTOS} of ${receipts}.`,
    missing > 0 && `${fmtCount(missing, 'receipt')} ${missing > 1 ? 'have' : 'has'} no photo on this phone.`,
  ]
    .filter(Boolean)
    .join(' ');
}

const CSS = `body { font: 13px -apple-system, Helvetica, Arial, sans-serif; color: #14170F }
h1 { margin: 0 0 4px; font-size: 22px }
.about { margin: 0 0 16px; color: #5A6152 }
table { width: 100%; border-collapse: collapse }
th { padding: 6px 8px 6px 0; text-align: left; border-bottom: 2px solid #14170F }
td { padding: 6px 8px 6px 0; vertical-align: top; border-bottom: 1px solid #DDE0D8 }
th:nth-child(4) { width: 45mm }
td:nth-child(3), td:nth-child(4) { overflow-wrap: anywhere }
th.sum, td.sum { padding-right: 0; padding-left: 8px; text-align: right; white-space: nowrap }
.total td { font-weight: bold; border-top: 2px solid #14170F; border-bottom: 0 }
.note { margin: 16px 0 0; font-size: 11px; color: #5A6152 }
section { break-before: page }
h2 { margin: 0 0 10px; font-size: 13px }
img { display: block; max-width: 100%; max-height: 248mm; border: 1px solid #DDE0D8 }`;

/** A receipt's photo as it stands in a page: the phone's own, else the one that the service host keeps. */
export async function photoAsDataUri(
  { id, photoUri, photoUrl }: Pick<ReceiptRecord, 'id' | 'photoUri' | 'photoUrl'>,
  farmCode?: string | null,
) {
  const here = photoUri?.startsWith('file') ? await readBase64(photoUri).catch(() => null) : null;
  const base64 = here || (photoUrl && farmCode ? await fetchPhoto(id, photoUrl, farmCode).catch(() => null) : null);
  return base64 ? `data:image/jpeg;base64,${base64}` : null;
}

async function fetchPhoto(receiptId: string, path: string, code: string) {
  const copy = inCache(`pdf-${receiptId}.jpg`);
  if ((await atMost(60, download(storedFile(path, code), copy))) !== 200) return null;
  const base64 = await readBase64(copy);
  await deleteFile(copy).catch(() => {});
  return base64;
}
