/**
 * The number that typed money or a typed quantity begins with; null where there is none. Commas and spaces may part the
 * thousands ("1,250.00", "12 000"); any other comma is a decimal point ("2,5", "0,125").
 */
export function readNumber(typed?: string | null) {
  const number = parseFloat(whole(typed).replace(',', '.'));
  return Number.isFinite(number) ? number : null;
}

/**
 * Whether typed money says more or other than one sum. "EUR 50" mustn't pass for an empty box, nor "5k" or "1.240,50" for
 * a few pounds.
 */
export const isUnread = (typed?: string | null) => !!bare(typed) && !SUM.test(whole(typed));

const SUM = /^-?(\d+([.,]\d*)?|[.,]\d+)$/;

/** Without what parts the thousands. */
const whole = (typed?: string | null) => bare(typed).replace(THOUSANDS, (groups) => groups.replace(/[,\s]/g, ''));

/** Without pound signs, and with the minus that computers read. */
const bare = (typed?: string | null) =>
  (typed ?? '')
    .replace(/£/g, '')
    .trim()
    .replace(/^[-−]\s*/, '-');

/** The same to reckon with: 0 where there is none. */
export const readAmount = (typed?: string | null) => readNumber(typed) ?? 0;

/** How many were typed; 0 where that is no number, or less than one. */
export const readCount = (typed?: string | null) => Math.max(0, Math.floor(readAmount(typed)));

const THOUSANDS = /^-?[1-9]\d{0,2}([,\s]\d{3})+(?!\d)/;

/**
 * The same where nothing may be guessed at: null for an empty text, and NaN for anything that isn't just a number. It has
 * two decimals at most, and only its thousands are parted: "2,5" or "1.250" might mean two things.
 */
export function exactNumber(typed: string) {
  const text = bare(typed);
  if (!text) return null;
  return EXACT.test(text) ? Number(text.replace(/[,\s]/g, '')) : NaN;
}

const EXACT = /^-?(\d+|\d{1,3}([,\s]\d{3})+)(\.\d{1,2})?$/;
