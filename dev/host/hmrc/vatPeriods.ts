import { addDays, addMonths } from '@/lib/base/days';
import type { VatObligation } from '@/lib/books/vat/returns';
import type { VatTime } from '@/lib/store/money/vatAndYearEnd';

/** How many quarters HMRC shows from before the farm was linked. All but the last had their returns some other way. */
const BEFORE = 3;

type Filed = { periodKey: string; at: string };

/**
 * The quarters for which HMRC wants a return, the next one due first, and then those that it has, the latest first: all in
 * which the farm was registered. The last one of a farm that has left VAT ends with its last registered day.
 */
export function vatPeriods(
  since: string,
  today: string,
  filed: readonly Filed[],
  registered: readonly Pick<VatTime, 'from' | 'to'>[],
): VatObligation[] {
  const periods: VatObligation[] = [];
  const first = addMonths(quarterOf(since), -3);
  for (let start = addMonths(first, 3 - 3 * BEFORE); start <= today; start = addMonths(start, 3)) {
    const quarterEnd = addDays(addMonths(start, 3), -1);
    const time = registered.filter(({ from, to }) => from <= quarterEnd && start <= to).at(-1);
    if (!time) continue;
    const end = time.to < quarterEnd ? time.to : quarterEnd;
    const due = addDays(addMonths(addDays(end, 1), 1), 6);
    const periodKey = `${start.slice(2, 4)}A${Math.ceil(Number(start.slice(5, 7)) / 3)}`;
    const at = filed.find((one) => one.periodKey === periodKey)?.at.slice(0, 10);
    const received = at ?? (start < first ? addDays(due, -5) : undefined);
    periods.push({ periodKey, start, end, due, status: received ? 'F' : 'O', received });
  }
  const sent = periods.filter(({ status }) => status === 'F');
  return [...periods.filter(({ status }) => status === 'O'), ...sent.reverse()];
}

const quarterOf = (day: string) => {
  const month = Number(day.slice(5, 7));
  return `${day.slice(0, 4)}-${String(month - ((month - 1) % 3)).padStart(2, '0')}-01`;
};
