import { exactNumber } from '@/lib/base/readNumber';
import { sendNewest } from '@/lib/books/hmrc';
import { Told } from '@/lib/device/dialogs';
import { revision } from '@/lib/store/db';
import { itsaStatus, itsaYearEnd, type ItsaLosses, type LossChoice, type YearEndStatus } from './itsa';

export type YearEndAtHmrc = {
  year: YearEndStatus;
  /** What the farmer declares with the return. */
  declaration?: string;
  /** False where this phone's newest records may be missing from the year. */
  hasNewest: boolean;
};

/**
 * Shows how far a tax year's end has come, and the declaration's words as soon as they can be had. What is still to send
 * follows from the books, so the newest records go first; not again after each step, as long as nothing was written since.
 */
export function askYearEnd(taxYear: string) {
  let sent: number | undefined;
  const askYear = async (show: (part: Partial<YearEndAtHmrc>) => void) => {
    const hasNewest = sent === revision.get() || (await sendNewest());
    sent = hasNewest ? revision.get() : undefined;
    show({ year: await itsaYearEnd(taxYear), hasNewest });
  };
  return (show: (part: Partial<YearEndAtHmrc>) => void) =>
    Promise.all([
      askYear(show),
      itsaStatus().then(
        ({ declaration }) => show({ declaration }),
        () => {},
      ),
    ]);
}

/** The farmer's own answers; amounts as they are typed. */
export type StepAnswers = {
  broughtForward: string;
  choice: LossChoice;
  carryBackIncomeTax: string;
  carryBackClass4: string;
  refunded: string;
};

const typedAs = (amount?: number) => (amount ? String(amount) : '');

/** What HMRC was told last. */
export const answersTold = ({ losses, refunded }: YearEndStatus): StepAnswers => ({
  broughtForward: typedAs(losses?.broughtForward),
  choice: losses?.choice ?? 'forward',
  carryBackIncomeTax: typedAs(losses?.carryBack?.incomeTax),
  carryBackClass4: typedAs(losses?.carryBack?.class4),
  refunded: typedAs(refunded?.amount),
});

/** The fields' labels. */
export const AMOUNTS = {
  broughtForward: 'Farm losses from earlier years not used yet',
  carryBackIncomeTax: 'Income Tax it saves',
  carryBackClass4: 'Class 4 National Insurance it saves',
  refunded: 'Amount',
} as const;

/** An amount to send: nothing typed is 0. What can't be read isn't guessed at, for this goes on a tax return. */
export function amountOf(answers: StepAnswers, field: keyof typeof AMOUNTS) {
  const amount = exactNumber(answers[field]) ?? 0;
  if (!(amount >= 0))
    throw new Told('Not sent', `“${AMOUNTS[field]}” has to be an amount in pounds, 0 or more. Check what you typed.`);
  return amount;
}

/** The losses as they go to HMRC: no more than the farmer is asked for. */
export function lossesToSend(answers: StepAnswers, thisYear = 0): ItsaLosses {
  const broughtForward = amountOf(answers, 'broughtForward');
  if (!(thisYear > 0)) return { broughtForward };
  const { choice } = answers;
  if (choice !== 'back') return { broughtForward, choice };
  const carryBackIncomeTax = amountOf(answers, 'carryBackIncomeTax');
  return { broughtForward, choice, carryBackIncomeTax, carryBackClass4: amountOf(answers, 'carryBackClass4') };
}

export type StepName = 'accounting' | 'periods' | 'adjustments' | 'losses' | 'otherIncome' | 'refunded';

/** The answers that go with a step. */
const ANSWERS_OF: Partial<Record<StepName, readonly (keyof StepAnswers)[]>> = {
  losses: ['broughtForward', 'choice', 'carryBackIncomeTax', 'carryBackClass4'],
  refunded: ['refunded'],
};

/** What is still to go of the farmer's changes after a step took its answers along. What was changed since stays. */
export function changesLeft(changed: Partial<StepAnswers>, step: StepName, sent: StepAnswers) {
  const left = { ...changed };
  for (const field of ANSWERS_OF[step] ?? []) if (left[field] === sent[field]) delete left[field];
  return left;
}

export const areLossesDone = ({ losses }: YearEndStatus) => !!losses?.at && !losses.stale;

/** The answers that HMRC doesn't have as the farmer typed or picked them. */
export function unsentAnswers(year: YearEndStatus, changed: Partial<StepAnswers>) {
  const told = answersTold(year);
  return (Object.keys(changed) as (keyof StepAnswers)[]).filter((field) => changed[field] !== told[field]);
}

/** Whether the farmer changed answers that HMRC already has, and hasn't sent them again. */
export function isUnsent(step: 'losses' | 'refunded', year: YearEndStatus, changed: Partial<StepAnswers>) {
  const isDone = step === 'losses' ? areLossesDone(year) : !!year.refunded;
  return isDone && unsentAnswers(year, changed).some((field) => ANSWERS_OF[step]!.includes(field));
}

/** What has to be done before HMRC can work out the tax that the farmer expects from this screen. */
export const leftToDo = (year: YearEndStatus, changed: Partial<StepAnswers>) => [
  ...(year.missing ?? []),
  ...(isUnsent('losses', year, changed) ? ['send your losses again'] : []),
  ...(isUnsent('refunded', year, changed) ? ['send the tax refunded again'] : []),
];

/** Whether a time shows that something has come since the one known before. */
export const isNew = (time?: string, before?: string) => !!time && time !== before;

/** Whether HMRC has the return, as things stand now. One that changes another may not show there. */
export const hasReturn = (now?: YearEndStatus, before?: string) =>
  !now || (before && now.declaredAt === before) ? undefined : !!now.declaredAt;
