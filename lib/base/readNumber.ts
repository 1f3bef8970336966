/**
 * The number that typed money or a typed quantity begins with; null where there is none. Commas and spaces may part the
 * thousands ("1,250.00", "12 000"); any other comma is a decimal point ("2,5", "0,125").
 */
export function readNumber(typed?: string | null) {
  const text = (typed ?? '')
    .replace(/£/g, '')
    .trim()
    .replace(/^[-−]\s*/, '-');
  const whole = text.replace(THOUSANDS, (groups) => groups.replace(/[,\s]/g, ''));
  const number = parseFloat(whole.replace(',', '.'));
  return Number.isFinite(number) ? number : null;
}

/** The same to reckon with: 0 where there is none. */
export const readAmount = (typed?: string | null) => readNumber(typed) ?? 0;

/** How many were typed; 0 where that is no number, or less than one. */
export const readCount = (typed?: string | null) => Math.max(0, Math.floor(readAmount(typed)));

const THOUSANDS = /^-?[1-9]\d{0,2}([,\s]\d{3})+(?!\d)/;
