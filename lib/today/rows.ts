import type { Href } from 'expo-router';
import { addDays } from '@/lib/base/days';
import { fmtCount, fmtDate, fmtMoney } from '@/lib/base/format';
import { pack, type RegionPack } from '@/lib/base/regions';
import { onWhen, when } from '@/lib/base/when';
import type { MailboxLink } from '@/lib/money/mail/mailbox';
import { providerName } from '@/lib/money/mail/mailProviders';
import type { MachineJobRecord } from '@/lib/store/health/machines';
import type { RedoseDue } from '@/lib/store/health/redoses';
import { isFlockDose } from '@/lib/store/health/treatments';
import { clearFrom, headIn, type MeatWithdrawal, type MilkWithdrawal } from '@/lib/store/health/withdrawals';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import type { Deadline } from '@/lib/store/herd/deadlines';
import type { AnimalEvent } from '@/lib/store/herd/events';
import type { DueReport, HerdCheckStatus, PassportToReturn } from '@/lib/store/herd/reports';
import type { BillRecord } from '@/lib/store/money/bills';
import { redoseForm } from './cattleReminders';

/** What needs the farmer, a line for each thing. How the lines are worded and how urgent they are is settled here. */

export const SECTIONS = [
  { level: 'red', title: 'Urgent' },
  { level: 'amber', title: 'This week' },
  { level: 'green', title: 'This month' },
] as const;
export type Level = (typeof SECTIONS)[number]['level'];

export type AttentionItem = {
  level: Level;
  icon: 'barn' | 'calendar' | 'cow' | 'gate' | 'ledger' | 'pound' | 'syringe' | 'tractor';
  /** The first words, drawn bold. */
  lead: string;
  /** The first words are an animal's tag, or what stands for one. */
  isTag?: boolean;
  /** The first words are drawn in the accent colour. */
  accent?: boolean;
  /** The rest of the sentence, with its own spacing. */
  text?: string;
  /** Instead of a sentence: further phrases after the first. */
  more?: string[];
  /** The screen that deals with it. */
  target?: Href;
};

export const levelOf = ({ level = 'green' }: { level?: Level }) => level;

/** What the rows are built from: all that the farm's records and the service host say is due. */
export type Due = {
  /** How many cattle BCMS and the register have that the other lacks, where the farmer sorts that out. */
  mismatch: HerdMismatch | null;
  reconnect: MailboxLink | null;
  forwardingWaits: boolean;
  redoses: readonly RedoseDue[];
  billsToCheck: number;
  reports: readonly DueReport[];
  /** Those of dead cattle. */
  passportsBack: readonly PassportToReturn[];
  /** The service host is the farm's agent with BCMS. */
  isAgent: boolean;
  passports: readonly Deadline[];
  bulls: readonly Deadline[];
  needType: readonly AnimalRecord[];
  thirtyMonths: readonly Deadline[];
  milk: readonly MilkWithdrawal[];
  boughtIn: number;
  heifers: readonly AnimalRecord[];
  steers: readonly AnimalRecord[];
  calves: readonly AnimalRecord[];
  youngstock: readonly AnimalRecord[];
  moves: readonly AnimalEvent[];
  herdCheck: HerdCheckStatus | null;
  bills: readonly BillRecord[];
  machines: readonly MachineJobRecord[];
  withdrawals: readonly MeatWithdrawal[];
};

export type HerdMismatch = { toAdd: number; gone: number };

export const NOTHING_DUE: Due = {
  mismatch: null,
  reconnect: null,
  forwardingWaits: false,
  redoses: [],
  billsToCheck: 0,
  reports: [],
  passportsBack: [],
  isAgent: false,
  passports: [],
  bulls: [],
  needType: [],
  thirtyMonths: [],
  milk: [],
  boughtIn: 0,
  heifers: [],
  steers: [],
  calves: [],
  youngstock: [],
  moves: [],
  herdCheck: null,
  bills: [],
  machines: [],
  withdrawals: [],
};

/** The rows, most urgent first; those of one level always in the same order. */
export function attentionRows(due: Due, today: string, { livestock, features }: RegionPack = pack()): AttentionItem[] {
  const register = livestock.cattleRegister;
  const rows = [
    ...mismatch(due, register),
    ...mail(due),
    ...redoses(due),
    ...billsToCheck(due),
    ...reports(due, today, register),
    ...passportsBack(due, today),
    ...passports(due, register, features.passports),
    ...bulls(due),
    ...needType(due, register),
    ...thirtyMonths(due),
    ...milk(due),
    ...boughtIn(due),
    ...decisions(due),
    ...moves(due),
    ...herdCheck(due, register),
    ...bills(due, today),
    ...machines(due, today),
    ...withdrawals(due),
  ];
  return SECTIONS.flatMap(({ level }) => rows.filter((row) => levelOf(row) === level));
}

const animalPage = (animalId: string): Href => ({ pathname: '/animal/[id]', params: { id: animalId } });
const workList = (focus: string): Href => ({ pathname: '/livestock', params: { focus } });

/** By the most pressing of some deadlines: overdue, due within a week, or later. */
function levelFor(deadlines: readonly { daysLeft: number }[]): Level {
  const least = Math.min(...deadlines.map(({ daysLeft }) => daysLeft));
  return least < 0 ? 'red' : least <= 7 ? 'amber' : 'green';
}

/** A row of phrases, of which some may be empty; none where all are. */
function summary(row: Omit<AttentionItem, 'lead'>, phrases: (string | false)[]): AttentionItem[] {
  const [lead, ...more] = phrases.filter((phrase) => phrase !== false);
  return lead ? [{ ...row, lead, more }] : [];
}

const isPast = ({ daysLeft }: { daysLeft: number }) => daysLeft < 0;

function mismatch({ mismatch: found }: Due, register: string): AttentionItem[] {
  if (!found) return [];
  const { toAdd, gone } = found;
  const phrases = [toAdd > 0 && `${toAdd} to add`, gone > 0 && `${gone} gone off`].filter(Boolean);
  return [
    {
      level: 'red',
      icon: 'cow',
      lead: `${register} and your herd don't match`,
      text: ` · ${phrases.join(' · ')}`,
      target: { pathname: '/import-herd', params: { bcms: '1' } },
    },
  ];
}

function mail({ reconnect, forwardingWaits }: Due) {
  const rows: AttentionItem[] = [];
  const row = { level: 'amber', icon: 'pound', target: '/bills-email' } as const;
  if (reconnect)
    rows.push({
      ...row,
      lead: `${providerName(reconnect.provider, reconnect.account)} needs connecting again`,
      text: " — until then, bills in your email aren't being picked up.",
    });
  if (forwardingWaits)
    rows.push({
      ...row,
      lead: 'Gmail is waiting for you',
      text: ' — confirm forwarding so your bills come in by themselves.',
    });
  return rows;
}

const redoses = (due: Due) =>
  due.redoses.map(({ who, daysLeft, ...doses }): AttentionItem => ({
    level: 'amber',
    icon: 'syringe',
    lead: who,
    text: ` — ${doses.product} due again ${when(daysLeft, doses.redoseOn)}.`,
    target: redoseForm(doses),
  }));

function billsToCheck({ billsToCheck: waiting }: Due): AttentionItem[] {
  if (!waiting) return [];
  const one = waiting === 1;
  return [
    {
      level: 'amber',
      icon: 'barn',
      lead: `${fmtCount(waiting, 'bill')} came in by email`,
      text: ` — have a look and say if ${one ? "it's" : "they're"} right.`,
      target: { pathname: '/ledger', params: { kind: 'bills', show: 'check' } },
    },
  ];
}

const showsReports = ({ reports: owed, isAgent }: Due) => owed.length > 0 && !isAgent;

/** What is owed, on the page on which it is seen to. */
function owedRow(owed: readonly { daysLeft: number }[], today: string, lead: string, more = ''): AttentionItem {
  const overdue = owed.filter(isPast).length;
  const next = Math.min(...owed.map(({ daysLeft }) => daysLeft));
  return {
    level: overdue ? 'red' : 'amber',
    icon: 'gate',
    lead,
    text: ` — ${overdue ? `${overdue} already overdue` : `due ${onWhen(next, addDays(today, next))}`}.${more}`,
    target: '/to-file',
  };
}

const reports = (due: Due, today: string, register: string) =>
  showsReports(due) ? [owedRow(due.reports, today, `${due.reports.length} to tell ${register}`, ' Tap to file.')] : [];

/** The page with the reports has them too: once those are told, or where we file them, nothing else would lead there. */
function passportsBack(due: Due, today: string) {
  const { passportsBack: owed } = due;
  if (!owed.length || showsReports(due)) return [];
  return [owedRow(owed, today, `${fmtCount(owed.length, 'passport')} to post back`)];
}

/** Deadlines of one kind: the one animal's, or how many are past their day and how many come up to it. */
function deadlines(
  due: readonly Deadline[],
  row: Pick<AttentionItem, 'icon'> & { focus: string; one: (late: number, day: string) => string },
  many: (past: number, soon: number) => (string | false)[],
): AttentionItem[] {
  const { icon, focus, one } = row;
  const [first] = due;
  if (!first) return [];
  const level = levelFor(due);
  if (due.length > 1) {
    const past = due.filter(isPast).length;
    return summary({ level, icon, target: workList(focus) }, many(past, due.length - past));
  }
  const { tag, animalId, daysLeft, dueDate } = first;
  const text = one(Math.max(0, -daysLeft), onWhen(daysLeft, dueDate));
  return [{ level, icon, lead: tag, isTag: true, text, target: animalPage(animalId) }];
}

/** Where cattle have no passports, the birth alone is to be registered by that day. */
function passports({ passports: due }: Due, register: string, exist: boolean) {
  const what = exist ? 'passport' : 'birth registration';
  return deadlines(
    due,
    {
      icon: 'calendar',
      focus: 'passports',
      one: (late, day) => (late ? ` — ${what} ${late} days overdue` : ` — ${what} due ${day}`),
    },
    (past, soon) => [
      past === 1 && `1 calf birth not told to ${register}, ${exist ? 'passport late' : 'overdue'}`,
      past > 1 && `${past} calf births not told to ${register}, ${exist ? 'passports late' : 'overdue'}`,
      soon > 0 && `${soon} more to tell them about`,
    ],
  );
}

const bulls = ({ bulls: due }: Due) =>
  deadlines(
    due,
    {
      icon: 'cow',
      focus: 'bulls',
      one: (late, day) =>
        late ? ' — bull, past 16 months. Out of spec for young bull.' : ` — bull, 16 months ${day}. Book him in.`,
    },
    (past, soon) => [
      past > 0 && `${fmtCount(past, 'bull')} past 16 months`,
      soon > 0 && `${fmtCount(soon, 'bull')} coming up to 16 months`,
    ],
  );

const thirtyMonths = ({ thirtyMonths: due }: Due) =>
  deadlines(
    due,
    {
      icon: 'cow',
      focus: 'thirty',
      one: (late, day) =>
        late ? ' — past 30 months, out of spec. Book the abattoir.' : ` — 30 months ${day}. Book the abattoir.`,
    },
    (past, soon) => [
      past > 0 && `${fmtCount(past, 'animal')} past 30 months`,
      soon > 0 && `${soon} coming up to 30 months`,
    ],
  );

/** Cattle that wait for the farmer: the one by its tag, or how many there are. */
function waiting(
  cattle: readonly AnimalRecord[],
  { noun, focus, ...row }: Pick<AttentionItem, 'level' | 'text'> & { noun: string; focus: string },
): AttentionItem[] {
  const [first] = cattle;
  if (!first) return [];
  if (cattle.length > 1) return [{ ...row, icon: 'cow', lead: `${cattle.length} ${noun}`, target: workList(focus) }];
  return [{ ...row, icon: 'cow', lead: animalLabel(first), isTag: true, target: animalPage(first.id) }];
}

const needType = ({ needType: cattle }: Due, register: string) =>
  waiting(cattle, {
    level: 'amber',
    noun: 'cattle',
    text: cattle.every(({ sex }) => sex === 'male')
      ? ' — bull or steer? Bulls for meat must be away by 16 months.'
      : ` — bull, steer, cow or heifer? ${register} only tells us the sex.`,
    focus: 'needsType',
  });

const MILK_LIST: Href = { pathname: '/herd', params: { type: 'dairy', view: 'health', list: 'milk' } };

function milk({ milk: kept }: Due): AttentionItem[] {
  const [first] = kept;
  if (!first) return [];
  const row = { level: 'red', icon: 'syringe', accent: true } as const;
  const until = fmtDate(first.milkEnd);
  if (kept.length > 1)
    return [
      {
        ...row,
        lead: `${kept.length} cows`,
        text: ` — milk out of the tank, first clears ${until}.`,
        target: MILK_LIST,
      },
    ];
  const text = ` — milk out of the tank until ${until}.`;
  return [{ ...row, lead: first.animalTag, isTag: true, text, target: animalPage(first.animalId) }];
}

const boughtIn = ({ boughtIn: head }: Due): AttentionItem[] =>
  head
    ? [
        {
          level: 'green',
          icon: 'cow',
          lead: `${head} bought in`,
          text: ' — from farm-assured farms? Then no countdown.',
          target: workList('assured'),
        },
      ]
    : [];

function decisions({ heifers, steers, calves, youngstock }: Due) {
  const byHand = (
    cattle: readonly AnimalRecord[],
    noun: string,
    focus: string,
    text: string,
    one: string,
    many: string,
  ) => waiting(cattle, { level: 'green', noun, focus, text: text + (cattle.length === 1 ? one : many) });
  return [
    ...waiting(heifers, {
      level: 'amber',
      noun: 'heifers',
      text: ' — old enough to finish. Keeping to breed, or finishing?',
      focus: 'decide',
    }),
    ...byHand(
      steers,
      'steers',
      'finish',
      ' — old enough to finish.',
      ' Move him when he’s going',
      ' Move the ones going',
    ),
    ...byHand(calves, 'calves', 'wean', ' — old enough to wean.', ' Move it once weaned', ' Move the ones weaned'),
    ...byHand(
      youngstock,
      'youngstock',
      'store',
      ' — old enough for stores.',
      ' Move it when ready',
      ' Move the ones ready',
    ),
  ];
}

function moves({ moves: made }: Due): AttentionItem[] {
  const row = { level: 'green', icon: 'cow' } as const;
  if (made.length > 3)
    return [
      {
        ...row,
        lead: `${made.length} cattle`,
        text: ' — moved up a group on age. Tap to see who.',
        target: workList('moved'),
      },
    ];
  return made.map(({ details, animalId }) => ({
    ...row,
    lead: details,
    target: animalId ? animalPage(animalId) : undefined,
  }));
}

const herdCheck = ({ herdCheck: check }: Due, register: string): AttentionItem[] =>
  check?.due
    ? [
        {
          level: 'green',
          icon: 'ledger',
          lead: `${check.daysSince} days`,
          text: ` since you checked against ${register}. Download a fresh herd file and I'll tell you if anything's out of step.`,
          target: '/import-herd',
        },
      ]
    : [];

const bills = (due: Due, today: string) =>
  due.bills.slice(0, 2).map(({ id, payee, amount, dueDate }): AttentionItem => {
    const overdue = dueDate < today;
    const sum = amount == null ? '' : ` (${fmtMoney(amount)})`;
    return {
      level: overdue ? 'red' : 'amber',
      icon: 'pound',
      lead: payee,
      text: ` — bill ${overdue ? 'OVERDUE since' : 'due'} ${fmtDate(dueDate)}${sum}`,
      target: { pathname: '/ledger', params: { kind: 'bills', bill: id, show: 'due' } },
    };
  });

/** The two whose service has been due longest, or comes soonest. */
const machines = (due: Due, today: string) =>
  due.machines
    .map((job) => ({ ...job, day: job.nextDue ?? today }))
    .sort((one, other) => one.day.localeCompare(other.day))
    .slice(0, 2)
    .map(({ machine, job, day }): AttentionItem => {
      const overdue = day <= today;
      return {
        level: overdue ? 'red' : day <= addDays(today, 7) ? 'amber' : 'green',
        icon: 'tractor',
        lead: machine,
        text: ` — ${job.toLowerCase()} ${overdue ? 'OVERDUE since' : 'due'} ${day}`,
        target: '/machines',
      };
    });

const SHEEP_LIST: Href = { pathname: '/herd', params: { type: 'sheep', view: 'health', list: 'withdrawal' } };

/** The cattle and the sheep stand in lists of their own, and so each have a row. */
function withdrawals({ withdrawals: running }: Due) {
  const cattle = running.filter(({ species }) => species !== 'sheep');
  const sheep = running.filter(({ species }) => species === 'sheep');
  const both = cattle.length > 0 && sheep.length > 0;
  return [
    ...notForSlaughter(cattle, both ? 'cattle' : 'animals', workList('withdrawal')),
    ...notForSlaughter(sheep, both ? 'sheep' : 'animals', SHEEP_LIST),
  ];
}

function notForSlaughter(running: readonly MeatWithdrawal[], nouns: string, list: Href): AttentionItem[] {
  const [first] = running;
  if (!first) return [];
  const row = { level: 'amber', icon: 'syringe' } as const;
  if (running.length === 1) {
    const { animalId, animalTag, daysLeft, withdrawalEnd } = first;
    const text = ` — in withdrawal, clear ${onWhen(daysLeft + 1, clearFrom(withdrawalEnd))}. Not for slaughter.`;
    const target = isFlockDose(first) ? list : animalPage(animalId);
    return [{ ...row, lead: animalTag, isTag: true, text, target }];
  }
  const head = headIn(running);
  return summary({ ...row, target: list }, [
    head > 0 && `${fmtCount(head, 'animal', nouns)} in withdrawal — not for slaughter`,
  ]);
}
