const WEIGHTS = [8, 7, 6, 5, 4, 3, 2, 10, 1];

/** The digits of a UK VAT registration number, with those of a branch where it has them; null when it is none. */
export function cleanVrn(typed?: string | null) {
  const digits = (typed ?? '')
    .toUpperCase()
    .replace(/[\s.-]/g, '')
    .replace(/^GB/, '');
  if (!/^\d{9}(\d{3})?$/.test(digits)) return null;
  const total = WEIGHTS.reduce((sum, weight, i) => sum + weight * Number(digits[i]), 0);
  return total % 97 === 0 || (total + 55) % 97 === 0 ? digits : null;
}
