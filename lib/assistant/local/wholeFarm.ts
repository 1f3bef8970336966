import { addDays, isDay, todayHere, todayIso } from '@/lib/base/days';
import { fmtCount, fmtMoney } from '@/lib/base/format';
import { pack } from '@/lib/base/regions';
import { headIn, lastOfEach, milkWithdrawals, withdrawalsHere } from '@/lib/store/health/withdrawals';
import { bullDeadlines, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import { passportsToReturn, reportsDue } from '@/lib/store/herd/reports';
import { dueBills, listBills } from '@/lib/store/money/bills';
import { rotaForMonth } from '@/lib/store/staff/rota';
import { CATTLE, SHEEP, SORT } from './stockWords';
import { has } from './words';

/** What the records say of the whole farm. "Nothing" is said only where they hold nothing that could be meant. */

/** What is to be told, then calves' births and dead cattle's passports, which the register waits for too. */
export async function bcmsAnswer() {
  const [reports, births, passports] = await Promise.all([reportsDue(), passportDeadlines(), passportsToReturn()]);
  const register = pack().livestock.cattleRegister;
  const sentences = [];
  const [first] = reports;
  if (first) {
    const late = reports.filter(({ daysLeft }) => daysLeft < 0).length;
    const past = late ? `, and ${late} of them already past the deadline` : '';
    sentences.push(
      `${fmtCount(reports.length, 'thing')} still to tell ${register}${past}.`,
      `Soonest is ${first.animalTag}, due ${first.dueDate}. They're all on the Tell BCMS page.`,
    );
  } else {
    if (!births.length && !passports.length) sentences.push(`Nothing owed to ${register}.`);
    sentences.push('Every movement and death is reported.');
  }
  if (births[0])
    sentences.push(`${fmtCount(births.length, 'calf birth')} not told to ${register}, first due ${births[0].dueDate}.`);
  if (passports[0])
    sentences.push(`${fmtCount(passports.length, 'passport')} to post back, first due ${passports[0].dueDate}.`);
  return sentences.join(' ');
}

type Held = { animalTag: string; product: string; clearFrom: string; head: number };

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
      lastOfEach(ofMeat).map((one) => ({ ...one, clearFrom: one.withdrawalEnd, head: one.headCount ?? 1 })),
    ),
    held(
      'milk withdrawal',
      ofMilk.length,
      ofMilk.map((one) => ({ ...one, clearFrom: one.milkEnd, head: 1 })),
    ),
  ];
  // Nothing is left where what is running isn't what was asked about.
  return sentences.filter(Boolean).join(' ') || null;
}

const LISTED = 5;

/** The animals that are held back: how many, and of the first the day from which they no longer are. */
function held(what: string, count: number, list: readonly Held[]) {
  if (!list.length) return '';
  const shown = list.slice(0, LISTED);
  const rest = count - shown.reduce((sum, { head }) => sum + head, 0);
  const each = shown.map(({ animalTag, product, clearFrom }) => `${animalTag} (${product}) clear from ${clearFrom}`);
  return `${fmtCount(count, 'animal')} still in ${what}. ${each.join('; ')}${rest > 0 ? `, and ${rest} more.` : '.'}`;
}

export async function deadlinesAnswer() {
  const [beasts, bulls] = await Promise.all([thirtyMonthDeadlines(), bullDeadlines()]);
  const sentences = [
    beasts[0] && `${fmtCount(beasts.length, 'beast')} coming up to 30 months, first on ${beasts[0].dueDate}`,
    bulls[0] && `${fmtCount(bulls.length, 'bull')} coming up to 16 months, first on ${bulls[0].dueDate}`,
  ].filter(Boolean);
  if (!sentences.length) return 'Nothing near an age deadline. No 30-month or 16-month clocks running.';
  return `${sentences.join('. ')}. Book the abattoir before the spec penalty.`;
}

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

export async function billsAnswer() {
  const due = await dueBills(BILL_DAYS);
  const [next] = due;
  if (!next) return (await mayBeDue()) ? null : 'No bills due in the next month.';
  const amount = next.amount == null ? '' : ` for ${fmtMoney(next.amount).replaceAll(',', '')}`;
  return `${fmtCount(due.length, 'bill')} due in the next month. Next is ${next.payee}${amount} on ${next.dueDate}.`;
}

/** Bills that nobody has checked yet, or that are to be paid by "end of month", aren't on the list of those due. */
async function mayBeDue() {
  const until = addDays(todayIso(), BILL_DAYS);
  return (await listBills()).some(({ paid, dueDate }) => !paid && !(isDay(dueDate) && dueDate > until));
}
