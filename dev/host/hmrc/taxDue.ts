import { sumOf, wholePence } from '@/lib/base/money';
import type { ItsaCalculation } from '@/lib/books/incomeTax/itsa';

type Band = { name: string; upTo: number; rate: number };

/** As they are outside Scotland from April 2024, and are to stay until April 2031. */
const ALLOWANCE = 12_570;
/** The allowance shrinks by half of the income above this. */
const FULL_ALLOWANCE_TO = 100_000;
/** By taxable income. */
const INCOME_TAX: readonly Band[] = [
  { name: 'BRT', upTo: 37_700, rate: 20 },
  { name: 'HRT', upTo: 125_140, rate: 40 },
  { name: 'ART', upTo: Infinity, rate: 45 },
];
/** By profit. */
const CLASS_4: readonly Band[] = [
  { name: 'ZRT', upTo: 12_570, rate: 0 },
  { name: 'BRT', upTo: 50_270, rate: 6 },
  { name: 'HRT', upTo: Infinity, rate: 2 },
];

/** What of a sum lies in each band, and what is due on it; nothing of the bands that it doesn't reach. */
const bandsOf = (sum: number, bands: readonly Band[]) =>
  bands.flatMap(({ name, upTo, rate }, i) => {
    const income = sumOf([Math.min(sum, upTo), -(bands[i - 1]?.upTo ?? 0)]);
    return income > 0 && rate ? [{ name, income, rate, due: wholePence((income * rate) / 100) }] : [];
  });

type Year = {
  /** Below 0 for a loss. */
  profit: number;
  /** From earlier years, for profits to come. */
  lossesBefore?: number;
  /** What a loss carried back saves of last year's tax. */
  savedBefore?: number;
  /** Income Tax that was paid back during the year. */
  refunded?: number;
};

/** A year's tax for a farmer without any other income. */
export function taxDue({ profit, lossesBefore = 0, savedBefore = 0, refunded = 0 }: Year): ItsaCalculation {
  const made = Math.max(0, profit);
  const broughtForwardLossesUsed = Math.min(lossesBefore, made);
  const totalIncome = sumOf([made, -broughtForwardLossesUsed]);
  const lost = Math.floor(Math.max(0, totalIncome - FULL_ALLOWANCE_TO) / 2);
  const personalAllowance = Math.max(0, ALLOWANCE - lost);
  const taxableIncome = Math.max(0, sumOf([totalIncome, -personalAllowance]));
  const taxBands = bandsOf(taxableIncome, INCOME_TAX).map(({ due: tax, ...band }) => ({ ...band, tax }));
  const class4Bands = bandsOf(totalIncome, CLASS_4).map(({ due: amount, ...band }) => ({ ...band, amount }));
  const incomeTax = sumOf(taxBands.map(({ tax }) => tax));
  const class4 = sumOf(class4Bands.map(({ amount }) => amount));
  const taxDeducted = sumOf([savedBefore, -refunded]);
  return {
    totalDue: sumOf([incomeTax, class4, -taxDeducted]),
    ...{ profit: made, totalIncome, taxableIncome, incomeTax, class4, class2: 0 },
    errors: [],
    warnings: ["Worked out by HMRC's practice system, from the farm alone. Nothing here is real."],
    detail: { broughtForwardLossesUsed, personalAllowance, lossesApplied: 0, taxBands, class4Bands, taxDeducted },
  };
}
