import { readNumber } from '@/lib/base/readNumber';

/** How a dose is read out of the words it was written in, and how doses are added up. */

type Dose = { quantity: number; unit: string };

/** Sums by unit; the empty unit stands for doses written without one. */
export type DoseTotals = Map<string, number>;

const WORDS = [
  { unit: 'ml', factor: 1, words: 'ml mls millilitre milliliter millilitres milliliters cc' },
  { unit: 'ml', factor: 1000, words: 'l ltr ltrs litre liter litres liters' },
  { unit: 'g', factor: 1, words: 'g gm gms gram grams' },
  { unit: 'g', factor: 1000, words: 'kg kgs kilo kilos kilogram kilograms' },
  { unit: 'tubes', factor: 1, words: 'tube tubes' },
  { unit: 'bottles', factor: 1, words: 'bottle bottles btl btls' },
  { unit: 'boluses', factor: 1, words: 'bolus boluses boli' },
  { unit: 'tablets', factor: 1, words: 'tablet tablets tab tabs' },
  { unit: 'syringes', factor: 1, words: 'syringe syringes' },
  { unit: 'doses', factor: 1, words: 'dose doses' },
  { unit: 'sachets', factor: 1, words: 'sachet sachets' },
  { unit: '', factor: 1, words: 'each x' },
];
const UNITS = new Map(WORDS.flatMap(({ words, ...unit }) => words.split(' ').map((word) => [word, unit])));

const NUMBER = String.raw`(\d+(?:,\d+)*(?:\.\d+)?|\.\d+)`;
const NO_NUMBER = String.raw`[^\d¼½¾]*`;
/** The only number in a text, and the word after it. */
const AMOUNT = new RegExp(String.raw`^${NO_NUMBER}?${NUMBER}\s*(?:x\s+)?([a-z³µ]*)${NO_NUMBER}$`);
/** What makes another amount of it without a second number: "5ml/kg", "20ml twice", a tube for each quarter. */
const NOT_ALL = /\d\s*[a-z³µ]*\s*\/|\b(half|per|twice|times|daily|days?|quarters?)\b/;
const A_HEAD = /(\/|\b(a|per)\s)\s*head\b|\bea\b/g;

/** In lower case, with "each" for all that means it. */
const plain = (text?: string | null) => (text ?? '').toLowerCase().replace(A_HEAD, ' each');

/** The amount that a written dose names; null unless it is the only number written. */
export function parseDose(text?: string | null): Dose | null {
  const dose = plain(text);
  const [, number = '', word = ''] = (!NOT_ALL.test(dose) && AMOUNT.exec(dose)) || [];
  const quantity = readNumber(number);
  if (!quantity) return null;
  const { unit, factor } = UNITS.get(word) ?? { unit: word, factor: 1 };
  return { quantity: quantity * factor, unit };
}

/** Whether the amount went into each animal: "2.5ml each", "each 2.5ml", "2.5ml a head". */
export const isEach = (text?: string | null) => /\beach\b/.test(plain(text));

/** A dose that each of several animals had, for a line about them all. */
export const doseOfEach = (text: string | null) => (text?.trim() && !isEach(text) ? `${text.trim()} each` : text);

/** 1,500 ml + 3 tubes + 2 (no unit written) */
export const fmtTotals = (totals: DoseTotals) =>
  [...totals]
    .sort(([a], [b]) => Number(!a) - Number(!b) || a.localeCompare(b))
    .map(
      ([unit, sum]) =>
        sum.toLocaleString('en-GB', { maximumFractionDigits: 2 }) + (unit ? ` ${unit}` : ' (no unit written)'),
    )
    .join(' + ');
