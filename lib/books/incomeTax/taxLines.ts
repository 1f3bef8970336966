import { fmtMoney } from '@/lib/base/format';
import type { FigureLine, ItsaCalculation } from './itsa';

export type TaxLine = FigureLine & { strong?: true };

/** HMRC's names of the Income Tax bands. */
const BAND_NAMES: Record<string, string> = {
  BRT: 'Basic rate',
  HRT: 'Higher rate',
  ART: 'Additional rate',
  SRT: 'Starting rate',
  'basic-rate': 'Basic rate',
  'higher-rate': 'Higher rate',
  'additional-rate': 'Additional rate',
};

const strong = true;
type Line = Omit<TaxLine, 'amount'> & { amount?: number };
const isThere = (line: Line): line is TaxLine => line.amount != null;

/** How HMRC came to a year's tax, down to what is to pay. What it doesn't say is left out. */
export function taxLines(calculation: ItsaCalculation): TaxLine[] {
  const { profit, totalIncome, taxableIncome, incomeTax, class4, class2, totalDue, detail = {} } = calculation;
  const band = (name: string, income: number, rate: number) => `${name}: ${fmtMoney(income)} at ${rate}%`;
  const lines: Line[] = [
    { label: 'Farm profit', amount: profit },
    { label: 'Losses from earlier years used', amount: detail.broughtForwardLossesUsed || undefined },
    { label: 'Total income', amount: totalIncome },
    { label: 'Personal Allowance', amount: detail.personalAllowance },
    { label: 'Losses set against income', amount: detail.lossesApplied || undefined },
    { label: 'Taxable income', amount: taxableIncome, strong },
    ...(detail.taxBands ?? []).map(({ name, income, rate, tax }) => ({
      label: band(BAND_NAMES[name] ?? name, income, rate),
      amount: tax,
    })),
    { label: 'Income Tax', amount: incomeTax, strong },
    ...(detail.class4Bands ?? []).map(({ income, rate, amount }) => ({
      label: band('Class 4 NI', income, rate),
      amount,
    })),
    { label: 'Class 4 National Insurance', amount: class4, strong },
    { label: 'Class 2 National Insurance', amount: class2 && class2 > 0 ? class2 : undefined },
    { label: 'Tax already paid or deducted', amount: detail.taxDeducted || undefined },
    { label: 'Total to pay', amount: totalDue, strong },
  ];
  return lines.filter(isThere);
}

/** The short form, for a year that still runs. */
export const estimateLines = ({ profit, taxableIncome, incomeTax, class4 }: ItsaCalculation): TaxLine[] =>
  [
    { label: 'Farm profit', amount: profit },
    { label: 'Taxable after your allowance', amount: taxableIncome },
    { label: 'Income Tax', amount: incomeTax },
    { label: 'Class 4 National Insurance', amount: class4 },
  ].filter(isThere);
