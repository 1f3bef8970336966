import { isDay, todayHere } from '@/lib/base/days';
import { asTyped } from '@/lib/base/json';
import { vatIn } from '@/lib/base/money';
import { pack } from '@/lib/base/regions';
import type { Words } from '@/lib/device/dialogs';
import type { ReceiptReading } from '@/lib/link/papers/readings';
import { billsItMayPay, tickOff } from '@/lib/money/tickOff';
import { NO_BILL } from '@/lib/money/totals/billsPaid';
import { faultIn, readPounds } from '@/lib/money/typedSum';
import { save } from '@/lib/store/db';
import { addReceipt, deleteReceipt, type ReceiptRecord } from '@/lib/store/money/receipts';
import { UNREAD_DAY, whichBill } from './billForm';
import { saveLines } from './paperLines';
import { dropPhoto, withPhoto, type PaperPhoto } from './paperPhoto';
import { categoryRead, given, linesOf, paperDay, type PaperKind, type PaperLines } from './papers';

export type ReceiptAnswers = Record<'supplier' | 'total' | 'vat' | 'category' | 'enterprise' | 'spentAt', string>;

export const newReceipt = (): ReceiptAnswers => ({
  supplier: '',
  total: '',
  vat: '',
  category: 'feed',
  enterprise: '',
  spentAt: todayHere(),
});

const WHY = {
  'too big':
    "That photo's too big to send, so fill the basics in yourself — the photo is saved either way. Stand back a bit and take it again if you'd like Tovo to have a go.",
  'too big for the host': "That photo's too big to send. Fill in the basics — the photo is saved.",
  late: 'Tovo took too long on that one — fill in the basics, the photo is saved.',
  'no signal': 'No signal — photo kept, fill in the basics yourself.',
  unread: "Couldn't read it — fill in the basics yourself.",
};

export const RECEIPT: PaperKind<ReceiptReading, ReceiptAnswers> = {
  mode: 'receipt',
  seconds: 45,
  wait: 'Tovo is reading the receipt…',
  unread: ({ why, said }) => (why === 'unread' && said ? `${WHY.unread} (${said.slice(0, 60)})` : WHY[why]),
  answers: ({ supplier, total, vat, category, date }) => ({
    ...given({
      supplier: asTyped(supplier),
      total: asTyped(total),
      vat: asTyped(vat),
      category: categoryRead(category),
    }),
    // A day that doesn't read mustn't pass for today: the form asks for it.
    ...(asTyped(date) && { spentAt: paperDay(date) ?? '' }),
  }),
  lines: linesOf,
};

/** What the farmer is told of a reading. */
export const receiptNote = ({ medicines, inputs }: PaperLines) =>
  medicines.length + inputs.length
    ? `Read it. There's something on it for your ${pack().livestock.assurance.recordsTitle} too, listed below. Check it, then save.`
    : 'Read it. Check the details, then save.';

/** What keeps a receipt from being saved. */
export function whatReceiptLacks({ supplier, total, vat, spentAt }: ReceiptAnswers): Words | null {
  if (!supplier.trim()) return ['One thing needed', 'Who was it — the supplier off the top of the receipt.'];
  return faultIn(total, vat) ?? (isDay(spentAt) ? null : UNREAD_DAY);
}

/** The bills that this may be the receipt for, and what to ask of each: only the farmer knows whether they count once. */
export async function billsLike({ supplier, total, spentAt }: ReceiptAnswers) {
  const like = await billsItMayPay({ supplier, total: readPounds(total), spentAt });
  return like.map((bill) => {
    const about = `${whichBill(bill)}, is among your bills. If it did, they count once.`;
    const question: Words = ['Did that pay the bill?', about];
    return { id: bill.id, question };
  });
}

/** What the farmer said of a receipt that may be a bill's: the bill that was paid with it, or that it's another purchase. */
type Said = { billId: string | null };

/** Records a receipt with its photo, and what was bought with it in the farm's other records. */
export const saveReceipt = (answers: ReceiptAnswers, lines: PaperLines, photo?: PaperPhoto, said?: Said) =>
  withPhoto(photo, (photoUri) =>
    save(async (db) => {
      const { category, enterprise, spentAt } = answers;
      const total = readPounds(answers.total);
      const vat = vatIn(total, readPounds(answers.vat));
      const supplier = answers.supplier.trim();
      const note = said && !said.billId ? NO_BILL : null;
      const receiptId = await addReceipt({ supplier, total, vat, category, enterprise, spentAt, photoUri, note }, db);
      await saveLines(lines, { supplier, purchasedAt: spentAt, source: 'receipt', receiptId }, db);
      if (said?.billId) await tickOff('bill', said.billId, spentAt, db);
      return receiptId;
    }),
  );

/** Deletes a receipt with its photo. */
export async function removeReceipt({ id, photoUri }: Pick<ReceiptRecord, 'id' | 'photoUri'>) {
  await deleteReceipt(id);
  await dropPhoto(photoUri);
}
