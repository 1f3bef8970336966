/**
 * Pounds rounded to whole pence, halves up. A half is told from what multiplying leaves in the last decimals: a quarter
 * of an hour at £16.06 is £4.02, though a computer makes it a hair less than £4.015.
 */
export const wholePence = (pounds: number) => Math.round(pounds * 100 + 1e-6) / 100;

/**
 * The VAT that a sum has in it. On a credit it is one too, though credit notes print it without a minus. Null for what
 * can't be: a missed dot makes 2,000 of 20.00, and HMRC would owe it. All of a sum may be VAT, as of import VAT.
 */
export function vatIn(sum: number | null, vat: number | null) {
  if (!vat || sum === null) return vat;
  const isCredit = sum < 0;
  if ((isCredit ? Math.abs(vat) : vat) > Math.abs(sum)) return null;
  return isCredit ? -Math.abs(vat) : vat;
}

/** Pounds added up to the penny: in whole numbers, or thousands of papers would drift. */
export const sumOf = (amounts: readonly number[]) =>
  wholePence(amounts.reduce((sum, pounds) => sum + Math.round(pounds * 10_000), 0) / 10_000);
