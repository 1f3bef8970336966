import { isDay, todayHere } from '@/lib/base/days';
import { fmtDate, fmtMoney, toIsoDay } from '@/lib/base/format';
import { asTyped } from '@/lib/base/json';
import { vatIn } from '@/lib/base/money';
import type { Words } from '@/lib/device/dialogs';
import type { BillReading } from '@/lib/link/papers/readings';
import { hearOfOthers } from '@/lib/link/sync/sync';
import { faultIn, readPounds } from '@/lib/money/typedSum';
import { save, write } from '@/lib/store/db';
import { keptOfSum, looksLike, sameBill } from '@/lib/store/money/billMatching';
import { addBill, deleteBill, getBill, updateBill, type BillRecord } from '@/lib/store/money/bills';
import { bookDay } from '@/lib/store/money/bookDay';
import { ledgerKeeps } from '@/lib/store/money/ledgerSent';
import { saveLines } from './paperLines';
import { dropPhoto, photoHere, withPhoto, type PaperPhoto } from './paperPhoto';
import { categoryRead, given, linesOf, NO_LINES, paperDay, type PaperKind, type PaperLines } from './papers';

type BillAnswers = Record<'payee' | 'amount' | 'vat' | 'billedOn' | 'dueDate' | 'category' | 'enterprise', string>;

export const newBill = (): BillAnswers => ({
  payee: '',
  amount: '',
  vat: '',
  billedOn: todayHere(),
  dueDate: '',
  category: 'other',
  enterprise: '',
});

/**
 * Puts a new bill that was due before today on its due day, until somebody says which (`said`): typed in when the books are
 * caught up, it would else count in the wrong year.
 */
export function notAfterDue(bill: BillAnswers, said: Partial<BillAnswers>): BillAnswers {
  const due = toIsoDay(bill.dueDate);
  return said.billedOn === undefined && due && due < bill.billedOn ? { ...bill, billedOn: due } : bill;
}

const TOO_BIG = "That photo's too big to send. Fill in the basics — the photo is saved.";
const NO_SIGNAL = "No signal — fill it in yourself and it'll still be watched.";
const WHY = {
  'too big': TOO_BIG,
  'too big for the host': TOO_BIG,
  late: NO_SIGNAL,
  'no signal': NO_SIGNAL,
  unread: "Couldn't read it — fill it in yourself.",
};

export const BILL: PaperKind<BillReading, BillAnswers> = {
  mode: 'bill',
  seconds: 60,
  wait: 'Tovo is reading the bill…',
  unread: ({ why }) => WHY[why],
  answers: ({ payee, amount, dueDate, vat, category, invoiceDate }) => ({
    ...given({
      payee: asTyped(payee),
      amount: asTyped(amount),
      dueDate: fmtDate(asTyped(dueDate)),
      vat: asTyped(vat),
      category: categoryRead(category),
    }),
    // As on a receipt: a day that doesn't read is asked for.
    ...(asTyped(invoiceDate) && { billedOn: paperDay(invoiceDate) ?? '' }),
  }),
  lines: (reading) => (isStatement(reading) ? NO_LINES : linesOf(reading)),
};

/** It lists bills that were had already, so what was bought stands on those. */
const isStatement = ({ kind }: BillReading) => kind === 'statement';

/** Whether a bill's due day was worked out from its terms, there being none on the paper. */
export const isWorkedOut = (reading: BillReading) =>
  !isStatement(reading) && !!asTyped(reading.dueDate) && reading.dueDateSource === 'calculated';

/** What the farmer is told of a reading: `dueDate` is what the form shows, and may be `workedOut` from the terms. */
export function billNote(reading: BillReading, dueDate: string, workedOut: boolean) {
  if (isStatement(reading)) return A_STATEMENT;
  if (!dueDate) return "Read it, but there's no due date or terms on there — put one in yourself.";
  if (!workedOut) return 'Read it. Check the details, then save.';
  const terms = asTyped(reading.terms);
  return `Read it. No due date printed, so that's worked out from ${terms ? `"${terms}"` : 'the terms'} — check it's right.`;
}

const A_STATEMENT =
  "That's a statement — it lists invoices you've had already. Those are the bills; photograph them instead, or save this if a statement is all you get.";

/** A bill to change, without its photo where that isn't on this phone any more; `isTwice` where it has a copy. */
export async function billToChange(billId: string) {
  const bill = await getBill(billId);
  return bill && { ...bill, photoUri: await photoHere(bill), isTwice: await isTwice(bill) };
}

/** A kept bill as its form shows it: one without a day of its own with that on which the books have it. */
export const answersOf = (bill: BillRecord): BillAnswers => ({
  payee: bill.payee,
  amount: asTyped(bill.amount),
  dueDate: fmtDate(bill.dueDate),
  vat: asTyped(bill.vat),
  category: bill.category || 'other',
  enterprise: bill.enterprise ?? '',
  billedOn: bookDay(bill.billedOn, bill),
});

export const UNREAD_DAY: Words = ["That date didn't read", 'Put it in like 30/09/2026.'];
const UNREAD_BILL_DAY: Words = [UNREAD_DAY[0], 'Put in the date on the bill.'];

/** What keeps a bill from being saved. Only a VAT-registered farm has a box for the VAT. */
export function whatBillLacks(
  { payee, amount, vat, dueDate, billedOn }: BillAnswers,
  isRegistered: boolean,
): Words | null {
  if (!payee.trim() || !dueDate.trim()) return ['Two things needed', "Who it's owed to, and when it's due."];
  const fault = faultIn(amount, isRegistered ? vat : '');
  if (fault) return fault;
  if (!toIsoDay(dueDate)) return UNREAD_DAY;
  return isDay(billedOn) ? null : UNREAD_BILL_DAY;
}

/**
 * What to ask before a new bill is saved that is here already, as when a partner put it in too. Receipts show up as copies
 * later, but a bill would just be paid twice.
 */
export async function twiceQuestion(answers: BillAnswers): Promise<Words | null> {
  const bill = { ...columnsOf(answers), billedOn: null }; // mostly just the day on which it is put in
  const there = (await keptOfSum(bill)).find((kept) => sameBill(kept, bill));
  if (!there) return null;
  return ['Is that bill in already?', `${whichBill(there)}, is among your bills. Saved again, it counts twice.`];
}

/** Whether there is a copy of a kept bill, as when a partner put it in too. */
const isTwice = async (bill: BillRecord) =>
  (await keptOfSum(bill)).some((other) => other.id !== bill.id && looksLike(other, bill));

/** What to say before a bill is deleted: `about` it, whether it is the last one here, and whether a ledger keeps it. */
export async function aboutDeleting(bill: BillRecord, about: string, wasTwice?: boolean) {
  const copy = await onlyOneLeft(bill, wasTwice).catch(() => '');
  return copy + about + (await ledgerKeeps('bill', bill.id));
}

/**
 * Of two copies another phone may have deleted the other one since the farmer saw both (`wasTwice`), and none would be left.
 * So the phone hears of the others' records first.
 */
async function onlyOneLeft(bill: BillRecord, wasTwice?: boolean) {
  const had = wasTwice ?? (await isTwice(bill));
  await hearOfOthers();
  return had && !(await isTwice(bill)) ? 'Its copy was deleted on another phone, so this is the only one left. ' : '';
}

/** Names a bill to the farmer. It may have no sum and, where it was e-mailed, no due day. */
export const whichBill = ({ payee, amount, dueDate }: Pick<BillRecord, 'payee' | 'amount' | 'dueDate'>) =>
  [payee, amount !== null && fmtMoney(amount), dueDate && `due ${fmtDate(dueDate)}`].filter(Boolean).join(', ');

const columnsOf = ({ payee, amount, dueDate, vat, category, enterprise, billedOn }: BillAnswers) => ({
  payee: payee.trim(),
  amount: readPounds(amount),
  dueDate,
  vat: vatIn(readPounds(amount), readPounds(vat)),
  category,
  enterprise,
  billedOn,
});

/** Records a bill to pay with its photo, and what was bought with it in the farm's other records. */
export const saveBill = (answers: BillAnswers, lines: PaperLines, photo?: PaperPhoto) =>
  withPhoto(photo, (photoUri) =>
    save(async (db) => {
      const bill = columnsOf(answers);
      const billId = await addBill({ ...bill, photoUri }, db);
      await saveLines(lines, { supplier: bill.payee, purchasedAt: bill.billedOn, source: 'bill', billId }, db);
      return billId;
    }),
  );

/** Changes a bill as it is by now, and gives its id; null where another phone has deleted it meanwhile. */
export async function changeBill(billId: string, changes: Partial<BillAnswers>, photo?: PaperPhoto) {
  const before = await withPhoto(photo, (photoUri) =>
    write(async (db) => {
      const bill = await getBill(billId, db);
      if (!bill) return null;
      const shown = answersOf(bill);
      const columns = columnsOf({ ...shown, ...changes });
      // A day that the form only showed doesn't become the bill's own.
      const billedOn = columns.billedOn === shown.billedOn ? null : columns.billedOn;
      await updateBill(billId, { ...columns, billedOn, photoUri }, db);
      return bill;
    }),
  );
  if (before) await dropPhoto(before.photoUri);
  return before && billId;
}

/** Deletes a bill with its photo. */
export async function removeBill(billId: string) {
  const bill = await getBill(billId);
  await deleteBill(billId);
  await dropPhoto(bill?.photoUri);
}
