import { readAmount } from '@/lib/base/readNumber';

/** How many kilograms of animal a label may give its dose for. */
export const BASES = ['1', '10', '25', '50'] as const;

export type DoseSum = { weight: string; rate: string; per: (typeof BASES)[number] };

/** The millilitres for one animal, by its weight and the rate on the label; null until both are there. */
export function doseFor({ weight, rate, per }: DoseSum) {
  const [kg, ml] = [readAmount(weight), readAmount(rate)];
  return kg > 0 && ml > 0 ? (kg / Number(per)) * ml : null;
}

/** 28.4 ml. A dose too small for one decimal place keeps its first digit: it isn't none. */
export const doseWords = (ml: number) =>
  `${ml.toLocaleString('en-GB', ml < 0.05 ? { maximumSignificantDigits: 1 } : { maximumFractionDigits: 1 })} ml`;
