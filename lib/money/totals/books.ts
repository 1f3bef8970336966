import { isNumber } from '@/lib/base/json';
import { wholePence } from '@/lib/base/money';
import { inCategory, outCategory } from '@/lib/money/categories';
import { select } from '@/lib/store/db';
import { bookDay, mayCountIn } from '@/lib/store/money/bookDay';
import { listEnterprises, type EnterpriseRecord } from '@/lib/store/money/enterprises';
import { invoiceVat } from '@/lib/store/money/invoices';
import { getVatSchemes, schemeOn, vatTimes, type VatSchemes } from '@/lib/store/money/vatAndYearEnd';
import type { Row } from '@/lib/store/schema';
import { receiptsForBills } from './billsPaid';
import { addUp, type BooksChecks, type BooksReport, type Earned, type Spent } from './booksReport';

/** What the books read of each record, its own day first. */
const READ = {
  receipts: ['spentAt', 'createdAt', 'total', 'vat', 'supplier', 'category', 'enterprise', 'note'],
  bills: ['billedOn', 'createdAt', 'confirmed', 'paidOn', 'amount', 'vat', 'payee', 'category', 'enterprise'],
  invoices: ['sentAt', 'createdAt', 'total', 'vat', 'items', 'category', 'enterprise'],
  money_in: ['receivedOn', 'createdAt', 'gross', 'vat', 'deductions', 'category', 'enterprise'],
  shifts: ['workedOn', 'createdAt', 'approved', 'hours', 'rate'],
} as const;

type Read<Table extends keyof typeof READ> = Pick<Row<Table>, keyof Row<Table> & (typeof READ)[Table][number]>;

/** The farm's money records. Those of other days do no harm, and a receipt's bill may be among them. */
export type BooksInput = VatSchemes & {
  receipts: Read<'receipts'>[];
  bills: Read<'bills'>[];
  invoices: Read<'invoices'>[];
  moneyIn: Read<'money_in'>[];
  shifts: Read<'shifts'>[];
  enterprises: Pick<EnterpriseRecord, 'name'>[];
};

/**
 * The books of a period, both days included. An amount counts whole or, on a day on which the farm was VAT
 * registered, without its VAT. Whether anything has been paid plays no part.
 */
export function computeBooks(input: BooksInput, from: string, to: string): BooksReport {
  const vat = vatTimes(input);
  const isRegistered = (day: string) => schemeOn(day, vat) === 'registered';
  const names = input.enterprises.map(({ name }) => name);
  const earned: Earned[] = [];
  const spent: Spent[] = [];
  const checks: BooksChecks = {
    receiptsNoAmount: 0,
    billsNoVat: 0,
    receiptsNoVat: 0,
    billsToConfirm: 0,
    receiptsMatchedToBills: 0,
    wagesFromTimesheets: 0,
    shiftsWithoutRate: 0,
  };

  const isIn = (day: string) => from <= day && day <= to;
  const net = (day: string, gross: number, vat: number | null) =>
    isNumber(vat) && isRegistered(day) ? gross - vat : gross;
  // Two phones may have added "Beef" and "beef", of which one stands for both.
  const parts = new Map(names.map((name) => [name.toLowerCase(), name]));
  const partOf = (enterprise?: string | null) => parts.get((enterprise ?? '').trim().toLowerCase()) ?? '';
  const earn = (category: string | null, amount: number, enterprise: string | null) =>
    earned.push({ category: inCategory(category), amount, enterprise: partOf(enterprise) });
  const spend = (category: string | null, amount: number, enterprise?: string | null) =>
    spent.push({ category: outCategory(category), amount, enterprise: partOf(enterprise) });

  for (const bill of input.bills) {
    if (bill.confirmed === 0) {
      checks.billsToConfirm++;
      continue;
    }
    const day = bookDay(bill.billedOn, bill);
    if (!isNumber(bill.amount) || !isIn(day)) continue;
    if (!isNumber(bill.vat) && isRegistered(day)) checks.billsNoVat++;
    spend(bill.category, net(day, bill.amount, bill.vat), bill.enterprise);
  }

  const forBills = receiptsForBills(input.receipts, input.bills);
  for (const receipt of input.receipts) {
    const day = bookDay(receipt.spentAt, receipt);
    if (!isIn(day)) continue;
    if (!isNumber(receipt.total)) checks.receiptsNoAmount++;
    else if (forBills.has(receipt)) checks.receiptsMatchedToBills++;
    else {
      if (!isNumber(receipt.vat) && isRegistered(day)) checks.receiptsNoVat++;
      spend(receipt.category, net(day, receipt.total, receipt.vat), receipt.enterprise);
    }
  }

  for (const shift of input.shifts) {
    if (shift.approved === 0 || !isNumber(shift.hours) || !isIn(bookDay(shift.workedOn, shift))) continue;
    if (!isNumber(shift.rate)) checks.shiftsWithoutRate++;
    else {
      checks.wagesFromTimesheets++;
      spend('wages', wholePence(shift.hours * shift.rate));
    }
  }

  for (const invoice of input.invoices) {
    const day = bookDay(invoice.sentAt, invoice);
    if (!isNumber(invoice.total) || !isIn(day)) continue;
    earn(invoice.category || 'invoiced', net(day, invoice.total, invoiceVat(invoice)), invoice.enterprise);
  }

  for (const money of input.moneyIn) {
    const day = bookDay(money.receivedOn, money);
    if (!isNumber(money.gross) || !isIn(day)) continue;
    earn(money.category, net(day, money.gross, money.vat), money.enterprise);
    // What the buyer kept back is a cost: the sale was worth the gross.
    if (isNumber(money.deductions) && money.deductions) spend('haulage', money.deductions, money.enterprise);
  }

  const schemes = { scheme: input.scheme, vat: vat.filter((time) => time.from <= to && from <= time.to) };
  return { from, to, ...schemes, ...addUp(earned, spent, names), checks };
}

/** The farm's books of a period, both days included. */
export async function farmBooks(from: string, to: string): Promise<BooksReport> {
  const [schemes, receipts, bills, invoices, moneyIn, shifts, enterprises] = await Promise.all([
    getVatSchemes(),
    ofPeriod('receipts', from, to, `ROUND(total * 100) IN ${PAID}`),
    ofPeriod('bills', from, to, `confirmed = 0 OR ROUND(amount * 100) IN ${PAID}`),
    ofPeriod('invoices', from, to),
    ofPeriod('money_in', from, to),
    ofPeriod('shifts', from, to),
    listEnterprises(),
  ]);
  return computeBooks({ ...schemes, receipts, bills, invoices, moneyIn, shifts, enterprises }, from, to);
}

/** What the period's receipts came to, in pence: papers of these sums may pair up with them, whatever their own days. */
const PAID = `(SELECT ROUND(total * 100) FROM receipts WHERE ${mayCountIn(READ.receipts[0])})`;

/** A period's records, in a fraction of the time that all would take, and those to which `or` applies. */
const ofPeriod = <Table extends keyof typeof READ>(table: Table, from: string, to: string, or = 'FALSE') =>
  select<Read<Table>>(
    undefined,
    `SELECT ${READ[table].join(', ')} FROM ${table} WHERE ${mayCountIn(READ[table][0])} OR ${or}`,
    from,
    to,
  );
