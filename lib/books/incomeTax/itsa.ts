import { allIn, shape, textIn, wordsIn, yesNoIn, type Reader } from '@/lib/base/shape';
import { call, needed, sendNewest } from '@/lib/books/hmrc';

/** Income Tax at HMRC, for sole traders. Amounts are pounds, days "YYYY-MM-DD", and times ISO timestamps. */

export type ItsaStatus = {
  soleTrader?: boolean;
  /** Empty when the farm hasn't said. */
  businessType?: string;
  /** The National Insurance number; empty when none is held. */
  nino?: string;
  connected?: boolean;
  /** The sign-in includes the permission for Income Tax. */
  hasScope?: boolean;
  sandbox?: boolean;
  /** False where the final declaration can't be sent from here. */
  finalInApp?: boolean;
  /** What the farmer ticks before the final declaration. */
  declaration?: string;
};

/** A quarterly update that HMRC expects; `status` is "fulfilled" once it was sent. */
export type ItsaQuarter = {
  taxYear: string;
  start: string;
  end: string;
  due: string;
  status: string;
  received?: string;
};

/** A tax year, its last day, and when its final declaration is due; `status` is "fulfilled" once it was declared. */
export type ItsaYear = { taxYear: string; end: string; due: string; status: string; declaredFromTavrel?: boolean };

export type ItsaObligations = { quarters: ItsaQuarter[]; years: ItsaYear[] };

export type FigureLine = { label: string; amount: number };

/** A quarterly update as the service host works it out from the books. */
export type QuarterlyDraft = {
  profit: number;
  body: {
    periodIncome?: { turnover?: number; other?: number };
    /** By HMRC's keys for the expenses of the self-employed. */
    periodExpenses?: Record<string, number>;
  };
  lines?: FigureLine[];
  /** The last update of the tax year. */
  yearEnd?: boolean;
  /** Names these figures, and goes back with the update. */
  fingerprint: string;
};

type TaxBand = { name: string; income: number; rate: number };

export type ItsaCalculation = {
  calculationId?: string;
  totalDue?: number;
  profit?: number;
  totalIncome?: number;
  taxableIncome?: number;
  incomeTax?: number;
  class4?: number;
  class2?: number;
  errors?: string[];
  warnings?: string[];
  detail?: {
    broughtForwardLossesUsed?: number;
    personalAllowance?: number;
    lossesApplied?: number;
    taxBands?: (TaxBand & { tax: number })[];
    class4Bands?: (TaxBand & { amount: number })[];
    taxDeducted?: number;
  };
};

/** Without a calculation HMRC are still at it, and `say` tells so. */
export type ItsaCalcReply = { calculation?: ItsaCalculation; say?: string };

export type LossChoice = 'forward' | 'sideways' | 'back';
export type OtherIncome = 'none' | 'added' | 'not_added';

/** What was sent to HMRC of a tax year's end, and what is still to do. */
export type YearEndStatus = {
  declaredAt?: string;
  /** When the last quarterly update went. */
  lastUpdate?: string;
  /** `held` is "CASH" where HMRC have the farm on the cash basis. */
  accounting?: { confirmedAt?: string; held?: string };
  /** `aligned`: the accounts year ends on 31 March or 5 April. */
  periods?: { words?: string; aligned?: boolean; sentAt?: string };
  adjustments?: {
    lines?: FigureLine[];
    sentAt?: string;
    /** The books or the year-end pack have changed since. */
    stale?: boolean;
    summary?: { taxableProfit?: number; loss?: number };
    fingerprint?: string;
  };
  losses?: {
    broughtForward?: number;
    choice?: LossChoice;
    carryBack?: { incomeTax?: number; class4?: number };
    thisYear?: number;
    at?: string;
    stale?: boolean;
  };
  otherIncome?: OtherIncome;
  refunded?: { amount?: number };
  /** What is still to do before the tax can be worked out. */
  missing?: string[];
};

export type ItsaLosses = {
  broughtForward: number;
  choice?: LossChoice;
  carryBackIncomeTax?: number;
  carryBackClass4?: number;
};

type Year = { taxYear: string };
type Quarter = Year & { periodEnd: string };

/** What is asked about Income Tax, by action. */
export type IncomeTaxActions = {
  itsaStatus: { ask: object; reply: ItsaStatus };
  itsaSetNino: { ask: { nino: string }; reply: object };
  itsaObligations: { ask: object; reply: Partial<ItsaObligations> };
  itsaDraft: { ask: Quarter; reply: { update?: QuarterlyDraft } };
  itsaSubmit: { ask: Quarter & { fingerprint: string }; reply: object };
  itsaCalc: { ask: Year & { final: boolean }; reply: ItsaCalcReply };
  itsaFinal: {
    ask: Year & { calculationId: string; declaration: true; amend: boolean };
    reply: { amended?: boolean };
  };
  itsaYeStatus: { ask: Year; reply: YearEndStatus };
  itsaYeAccounting: { ask: Year; reply: object };
  itsaYePeriods: { ask: Year; reply: object };
  itsaYeAdjust: { ask: Year & { fingerprint?: string }; reply: object };
  itsaYeLosses: { ask: Year & ItsaLosses; reply: object };
  itsaYeOther: { ask: Year & { answer: OtherIncome }; reply: object };
  itsaYeRefunded: { ask: Year & { amount: number }; reply: object };
};

const askItsa = <A extends keyof IncomeTaxActions>(action: A, fields: IncomeTaxActions[A]['ask']) =>
  call<IncomeTaxActions[A]>({ action, ...fields });

export const itsaStatus = () => askItsa('itsaStatus', {});

export const setNino = (nino: string) => askItsa('itsaSetNino', { nino });

const quartersIn: Reader<ItsaQuarter[]> = allIn(
  shape({ taxYear: textIn, start: textIn, end: textIn, due: wordsIn, status: wordsIn }, { received: textIn }),
);
const yearsIn: Reader<ItsaYear[]> = allIn(
  shape({ taxYear: textIn, end: textIn, due: wordsIn, status: wordsIn }, { declaredFromTavrel: yesNoIn }),
);

export async function itsaObligations(): Promise<ItsaObligations> {
  const { quarters, years } = await askItsa('itsaObligations', {});
  return { quarters: needed(quartersIn(quarters)), years: needed(yearsIn(years)) };
}

/** Has a quarter's update worked out from the farm's books as they are now. */
export async function itsaDraft(taxYear: string, periodEnd: string) {
  const hasNewest = await sendNewest();
  const { update } = await askItsa('itsaDraft', { taxYear, periodEnd });
  return { ...needed(update), hasNewest };
}

export const itsaSubmit = (taxYear: string, periodEnd: string, fingerprint: string) =>
  askItsa('itsaSubmit', { taxYear, periodEnd, fingerprint });

/** HMRC's own sum: an estimate while the year runs, or with `final` the one that can be declared. */
export const itsaCalc = (taxYear: string, final: boolean) => askItsa('itsaCalc', { taxYear, final });

/** Sends the tax return; `amend` changes one that was sent before. */
export const itsaFinal = (taxYear: string, calculationId: string, amend = false) =>
  askItsa('itsaFinal', { taxYear, calculationId, declaration: true, amend });

export const itsaYearEnd = (taxYear: string) => askItsa('itsaYeStatus', { taxYear });

export const itsaYeAccounting = (taxYear: string) => askItsa('itsaYeAccounting', { taxYear });

export const itsaYePeriods = (taxYear: string) => askItsa('itsaYePeriods', { taxYear });

export const itsaYeAdjust = (taxYear: string, fingerprint?: string) =>
  askItsa('itsaYeAdjust', { taxYear, fingerprint });

export const itsaYeLosses = (taxYear: string, losses: ItsaLosses) => askItsa('itsaYeLosses', { taxYear, ...losses });

export const itsaYeOther = (taxYear: string, answer: OtherIncome) => askItsa('itsaYeOther', { taxYear, answer });

export const itsaYeRefunded = (taxYear: string, amount: number) => askItsa('itsaYeRefunded', { taxYear, amount });
