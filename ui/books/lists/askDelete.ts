import { fmtMoney } from '@/lib/base/format';
import { isSure, Told } from '@/lib/device/dialogs';
import { aboutDeleting, removeBill } from '@/lib/money/papers/billForm';
import { removeReceipt } from '@/lib/money/papers/receiptForm';
import { getBill, type BillRecord } from '@/lib/store/money/bills';
import { customerOf, deleteInvoice, type InvoiceRecord } from '@/lib/store/money/invoices';
import { ledgerKeeps } from '@/lib/store/money/ledgerSent';
import type { ReceiptRecord } from '@/lib/store/money/receipts';
import { takeOut } from '@/ui/trySave';

const EVERYWHERE = 'comes off the books and every phone on the farm.';
const FOR_GOOD = "This can't be undone.";

/** Asks, and deletes a bill that was paid. */
export async function askDeleteBill(bill: BillRecord) {
  const { id, payee, amount } = bill;
  const it = amount === null ? 'It' : `${fmtMoney(amount)} — it`;
  const about = await aboutDeleting(bill, `${it} ${EVERYWHERE} ${FOR_GOOD}`);
  if (await isSure(`Delete ${payee}?`, about, 'Delete')) await takeOut(() => removeBill(id));
}

/** Asks, and deletes a receipt with its photo. */
export async function askDeleteReceipt(receipt: ReceiptRecord) {
  const { supplier, total, spentAt } = receipt;
  const sum = total === null ? '' : ` — £${total.toFixed(2)}`;
  const about = [supplier + sum, spentAt].filter(Boolean).join(', ');
  const gone = 'It goes for good, photo and all. If this month has already gone to your accountant, tell them.';
  if (await isSure('Delete this receipt?', `${about}.\n\n${gone}${await ledgerKeeps('receipt', receipt.id)}`, 'Delete'))
    await takeOut(() => removeReceipt(receipt));
}

/** Asks, and deletes an invoice. */
export async function askDeleteInvoice(invoice: InvoiceRecord) {
  const { id, number, total } = invoice;
  const whose = customerOf(invoice) + (total === null ? '' : `, ${fmtMoney(total)}`);
  const about = `${whose} ${EVERYWHERE} The number isn't used again. ${FOR_GOOD}${await ledgerKeeps('invoice', id)}`;
  if (await isSure(`Delete ${number}?`, about, 'Delete')) await takeOut(() => deleteInvoice(id));
}

/** Asks, and deletes what came by e-mail and is no bill, unless someone has said meanwhile that it is. */
export async function askBinBill({ id, payee }: BillRecord) {
  const about = `${payee} won't show anywhere. The email itself is untouched.`;
  const statements = "A statement goes here too: it only lists invoices you've had, and they're the bills.";
  if (!(await isSure('Bin it?', `${about}\n\n${statements}`, 'Bin it', 'Keep'))) return;
  await takeOut(async () => {
    if ((await getBill(id))?.confirmed)
      throw new Told('Not binned', `${payee} was approved on another phone meanwhile, so it stays with your bills.`);
    await removeBill(id);
  });
}
