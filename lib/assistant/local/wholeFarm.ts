import { addDays, isDay, todayHere, todayIso } from '@/lib/base/days';
import { fmtCount, fmtMoney } from '@/lib/base/format';
import { pack } from '@/lib/base/regions';
import {
  clearFrom,
  headIn,
  lastOfEach,
  mayBeOutlasted,
  milkWithdrawals,
  withdrawalsHere,
} from '@/lib/store/health/withdrawals';
import { listAnimals } from '@/lib/store/herd/animals';
import { bullDeadlines, passportDeadlines, thirtyMonthDeadlines, type Deadline } from '@/lib/store/herd/deadlines';
import { listFlock } from '@/lib/store/herd/flock';
import { passportsToMention, reportsDue } from '@/lib/store/herd/reports';
import { dueBills, isCredit, listBills, type BillRecord } from '@/lib/store/money/bills';
import { rotaForMonth } from '@/lib/store/staff/rota';
import { CATTLE, SHEEP, SORT } from './stockWords';
import { has } from './words';

/** What the records say of the whole farm. "Nothing" is said only where they hold nothing that could be meant. */

/**
 * What is to be told, then calves' births and dead cattle's passports, which the register waits for too. What is owed of
 * sheep goes elsewhere: where the question may mean them, the service host has the answer.
 */
export async function bcmsAnswer(question: string) {
  if (!has(question, 'bcms') && (await hasHadSheep())) return null;
  const [reports, births, passports] = await Promise.all([reportsDue(), passportDeadlines(), passportsToMention()]);
  const register = pack().livestock.cattleRegister;
  const sentences = [];
  const [first] = reports;
  if (first) {
    const late = reports.filter(({ daysLeft }) => daysLeft < 0).length;
    const past = late ? `, and ${late} of them already past the deadline` : '';
    sentences.push(
      `${fmtCount(reports.length, 'thing')} still to tell ${register}${past}.`,
      `Soonest is ${first.animalTag}, due ${first.dueDate}. They're all on the Tell ${register} page.`,
    );
  } else {
    if (!births.length && !passports.length) sentences.push(`Nothing owed to ${register}.`);
    sentences.push('Every cattle movement and death is reported.');
  }
  if (births[0])
    sentences.push(`${fmtCount(births.length, 'calf birth')} not told to ${register}, first due ${births[0].dueDate}.`);
  if (passports[0])
    sentences.push(`${fmtCount(passports.length, 'passport')} to post back, first due ${passports[0].dueDate}.`);
  return sentences.join(' ');
}

const hasHadSheep = async () =>
  (await listFlock()).length > 0 || (await listAnimals()).some(({ species }) => species === 'sheep');

type Held = { animalTag: string; product: string; ends: string; head: number };

export async function withdrawalAnswer(question: string) {
  const [meat, milk] = await Promise.all([withdrawalsHere(), milkWithdrawals()]);
  if (!meat.length && !milk.length) return 'Nothing in withdrawal. All clear.';
  if (SORT.test(question)) return null;
  const [isCattle, isSheep] = [CATTLE.test(question), SHEEP.test(question)];
  const ofMeat = has(question, 'milk')
    ? []
    : meat.filter(({ species }) => (species === 'sheep' ? !isCattle : !isSheep));
  const ofMilk = isSheep || has(question, 'meat') ? [] : milk;
  const sentences = [
    held(
      'withdrawal',
      headIn(ofMeat),
      lastOfEach(ofMeat).map((one) => ({
        ...one,
        ends: mayBeOutlasted(one) ? `until ${one.withdrawalEnd}` : `clear from ${clearFrom(one.withdrawalEnd)}`,
        head: one.headCount ?? 1,
      })),
    ),
    held(
      'milk withdrawal',
      ofMilk.length,
      ofMilk.map((one) => ({ ...one, ends: `clear from ${one.milkEnd}`, head: 1 })),
    ),
  ];
  // Nothing is left where what is running isn't what was asked about.
  return sentences.filter(Boolean).join(' ') || null;
}

const LISTED = 5;

/** The animals that are held back: how many, and of the first the day from which they no longer are. */
function held(what: string, count: number, list: readonly Held[]) {
  if (!list.length) return '';
  const rest = list.slice(LISTED).reduce((sum, { head }) => sum + head, 0);
  const each = list.slice(0, LISTED).map(({ animalTag, product, ends }) => `${animalTag} (${product}) ${ends}`);
  return `${fmtCount(count, 'animal')} still in ${what}. ${each.join('; ')}${rest > 0 ? `, and ${rest} more.` : '.'}`;
}

/** The ages by which cattle should be away. */
export const AGE = '(?:thirty|sixteen|30|16)[ -]?months?';

/** Where the question may mean deadlines of any kind, he says that others run, too. */
export async function deadlinesAnswer(question: string) {
  const [beasts, bulls] = await Promise.all([thirtyMonthDeadlines(), bullDeadlines()]);
  const isPartial = !has(question, `${AGE}|age|too old|out of spec`) && (await hasOtherDeadlines());
  if (!beasts.length && !bulls.length)
    return isPartial ? null : 'Nothing near an age deadline. No 30-month or 16-month clocks running.';
  const spec = [...beasts, ...bulls].every(isPast) ? '' : ' before the spec penalty';
  const sentences = [
    ...nearAge('beast', 30, beasts),
    ...nearAge('bull', 16, bulls),
    `Book the abattoir${spec}.`,
    isPartial && 'Other deadlines are running too.',
  ];
  return sentences.filter(Boolean).join(' ');
}

const isPast = ({ daysLeft }: Deadline) => daysLeft < 0;

function nearAge(noun: string, months: number, cattle: readonly Deadline[]) {
  const [past, soon] = [cattle.filter(isPast), cattle.filter((one) => !isPast(one))];
  return [
    past[0] && `${fmtCount(past.length, noun)} past ${months} months, first on ${past[0].dueDate}.`,
    soon[0] && `${fmtCount(soon.length, noun)} coming up to ${months} months, first on ${soon[0].dueDate}.`,
  ];
}

const hasOtherDeadlines = async () =>
  (await Promise.all([reportsDue(), passportDeadlines(), passportsToMention(), dueBills(7)])).some((due) => due.length);

/** The rota is by the farmer's own days. */
export async function rotaAnswer(question: string) {
  const isTomorrow = /\btomorrow/.test(question);
  if (isTomorrow && /\btoday/.test(question)) return null;
  const day = addDays(todayHere(), isTomorrow ? 1 : 0);
  const month = await rotaForMonth(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1);
  const on = month.filter(({ onDate }) => onDate === day);
  if (!on.length) return `Nobody down on the rota for ${isTomorrow ? 'tomorrow' : 'today'}.`;
  const names = on.map(({ worker, job }) => (job ? `${worker} (${job})` : worker));
  return `${isTomorrow ? 'Tomorrow' : 'Today'}: ${names.join(', ')}.`;
}

const BILL_DAYS = 30;

/** The bills come with the earliest due first, so those that are overdue stand before the next one. */
export async function billsAnswer() {
  const due = await dueBills(BILL_DAYS);
  if (!due.length) return (await mayBeDue()) ? null : 'No bills due in the next month.';
  const late = due.filter(({ dueDate }) => dueDate < todayIso()).length;
  const [count, next] = [fmtCount(due.length, 'bill'), due[late]];
  const sentences = [
    next ? `${count} due in the next month${late ? `, ${late} of them already overdue` : ''}.` : `${count} overdue.`,
    late > 0 && `Oldest is ${billInWords(due[0]!)}.`,
    next && `Next is ${billInWords(next)}.`,
  ];
  return sentences.filter(Boolean).join(' ');
}

const billInWords = ({ payee, amount, dueDate }: BillRecord) =>
  `${payee}${amount == null ? '' : ` for ${fmtMoney(amount).replaceAll(',', '')}`} on ${dueDate}`;

/** Bills that nobody has checked yet, or that are to be paid by "end of month", aren't on the list of those due. */
async function mayBeDue() {
  const until = addDays(todayIso(), BILL_DAYS);
  return (await listBills()).some(
    (bill) => !bill.paid && !isCredit(bill) && !(isDay(bill.dueDate) && bill.dueDate > until),
  );
}
