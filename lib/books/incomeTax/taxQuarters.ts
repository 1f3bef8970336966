import { addDays } from '@/lib/base/days';
import { sendNewest } from '@/lib/books/hmrc';
import { getBusinessProfile } from '@/lib/store/money/business';
import {
  itsaObligations,
  itsaStatus,
  type FigureLine,
  type ItsaObligations,
  type ItsaQuarter,
  type ItsaStatus,
  type ItsaYear,
  type QuarterlyDraft,
} from './itsa';

export type ItsaAtHmrc = { status: ItsaStatus; obligations?: ItsaObligations };

/** HMRC expects something only of who has done all that it asks first. */
export const isSetUp = ({ soleTrader, nino, connected, hasScope }: ItsaStatus) =>
  !!(soleTrader && nino && connected && hasScope);

/** Shows how the farmer stands with Income Tax, and then what HMRC expects. */
export async function askIncomeTax(show: (part: Partial<ItsaAtHmrc>) => void) {
  let status = await itsaStatus();
  // What was only just set in Farm settings may still be on its way to the service host.
  if (!status.soleTrader && (await getBusinessProfile()).type === 'sole' && (await sendNewest()))
    status = await itsaStatus();
  show({ status });
  show({ obligations: isSetUp(status) ? await itsaObligations() : undefined });
}

/** HMRC takes an update from ten days before its quarter ends. */
export const sentFrom = ({ end }: Pick<ItsaQuarter, 'end'>) => addDays(end, -10);

export const isSent = ({ status }: Pick<ItsaQuarter, 'status'>) => status === 'fulfilled';

/** Whether HMRC has an update, as things stand now; where it had one before that doesn't tell. */
export const hasUpdate = (before: ItsaQuarter, now?: ItsaObligations) =>
  now && !isSent(before) ? now.quarters.some((quarter) => quarter.end === before.end && isSent(quarter)) : undefined;

/** In farm words, by HMRC's keys. */
const EXPENSE_LABELS: Record<string, string> = {
  costOfGoods: 'Cost of goods',
  wagesAndStaffCosts: 'Wages',
  carVanTravelExpenses: 'Pickup, car and travel',
  premisesRunningCosts: 'Rent, power and insurance',
  maintenanceCosts: 'Repairs',
  adminCosts: 'Phone and office',
  interestOnBankOtherLoans: 'Loan interest',
  financeCharges: 'Bank charges',
  professionalFees: 'Accountant and fees',
  otherExpenses: 'Other costs',
};

/** What makes up an update's profit: the costs are below 0, and those that aren't there are left out. */
export const figuresIn = ({ body }: Pick<QuarterlyDraft, 'body'>): FigureLine[] => [
  { label: 'Sales', amount: body.periodIncome?.turnover ?? 0 },
  { label: 'Grants and other income', amount: body.periodIncome?.other ?? 0 },
  ...Object.entries(body.periodExpenses ?? {})
    .filter(([, amount]) => amount)
    .map(([key, amount]) => ({ label: EXPENSE_LABELS[key] ?? key, amount: -amount })),
];

export const isDeclared = ({ status, declaredFromTavrel }: ItsaYear) => status === 'fulfilled' || !!declaredFromTavrel;
