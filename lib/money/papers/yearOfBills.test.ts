import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import type { ToldReturn } from '@/dev/host/hmrc/toldReturns';
import { vatReturn } from '@/dev/host/hmrc/vatReturn';
import { addDays, addMonths } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { dayToTickOff, tickOff } from '@/lib/money/tickOff';
import { farmBooks } from '@/lib/money/totals/books';
import { listBills } from '@/lib/store/money/bills';
import { setBusinessProfile } from '@/lib/store/money/business';
import { listReceipts } from '@/lib/store/money/receipts';
import { vatTimes } from '@/lib/store/money/vatAndYearEnd';
import { newBill, saveBill } from './billForm';
import { NO_LINES } from './papers';
import { billsLike, newReceipt, saveReceipt } from './receiptForm';

/**
 * A farm that pays one firm £120, of which £20 are VAT, every month or week: 20 days after its bill, or at the counter without
 * one. What it pays by bank is ticked off, for all else there is a receipt.
 */
const WAYS = [['bank'], ['card'], ['bank', 'card'], ['card, ticked off first'], ['bank', 'counter']];
const monthly = Array.from({ length: 12 }, (_, i) => addMonths('2026-01-05', i));
const weekly = Array.from({ length: 52 }, (_, i) => addDays('2026-01-05', 7 * i));
const NO_SALES = { registered: vatTimes({ scheme: 'registered' }), invoices: [], moneyIn: [] };

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

const cases = WAYS.flatMap((ways) =>
  [monthly, weekly, [...monthly, ...weekly].sort()].flatMap((days) =>
    (['standard', 'cash'] as const).map((accounting) => ({ ways, days, accounting })),
  ),
);
test.each(cases)(
  'books and VAT are what was spent: $days.length times by $ways, on $accounting accounting',
  async ({ ways, days, accounting }) => {
    await setBusinessProfile({ vatAccounting: accounting });
    const costs = days.map((day, i) => {
      const way = ways[i % ways.length]!;
      return { way, day, paid: way === 'counter' ? day : addDays(day, 20), bill: '' };
    });
    const returns: ToldReturn[] = [];
    for (let day = '2026-01-01'; day <= '2027-01-01'; day = addDays(day, 1)) {
      vi.setSystemTime(`${day}T10:00Z`);
      if (/-(04|07|10)-01|2027/.test(day)) {
        const [start, end] = [addMonths(day, -3), addDays(day, -1)];
        const [bills, receipts] = [await listBills(), await listReceipts()];
        const books = { ...NO_SALES, accounting, bills, receipts };
        const vat = vatReturn(books, start, end, returns);
        returns.push({ ...vat, start, end });
        const counted = costs.map((cost) => (accounting === 'cash' ? cost.paid : cost.day));
        const spent = 120 * counted.filter((on) => start <= on && on <= end).length;
        const unpaid = costs.filter((cost) => cost.day <= end && end < cost.paid);
        expect([end, vat.boxes.vatReclaimedCurrPeriod]).toEqual([end, spent / 6]);
        expect(bills.filter(({ paid }) => !paid)).toHaveLength(unpaid.length);
      }
      for (const cost of costs) {
        if (cost.day === day && cost.way !== 'counter') cost.bill = await typeBill(day);
        if (cost.paid === day) await pay(cost);
      }
    }
    expect((await farmBooks('2026-01-01', '2026-12-31')).costsTotal).toBe(100 * days.length);
  },
);

async function typeBill(billedOn: string) {
  const bill = { ...newBill(), payee: 'Ridge Feeds Ltd', amount: '120', vat: '20', billedOn };
  return (await saveBill({ ...bill, dueDate: fmtDate(addDays(billedOn, 30)) }, NO_LINES))!;
}

/** Asked whether a receipt paid a bill, the farmer says how it is. */
async function pay({ way, paid, bill }: { way: string; paid: string; bill: string }) {
  if (way === 'bank' || way.includes('ticked off'))
    await tickOff('bill', bill, (await dayToTickOff('bill', bill)) ?? paid);
  if (way === 'bank') return;
  const receipt = { ...newReceipt(), supplier: 'Ridge Feeds', total: '120', vat: '20', spentAt: paid };
  const like = await billsLike(receipt);
  const said = { billId: like.find(({ id }) => id === bill)?.id ?? null };
  await saveReceipt(receipt, NO_LINES, undefined, like.length ? said : undefined);
}
