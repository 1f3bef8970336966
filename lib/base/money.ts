/**
 * Pounds rounded to whole pence, halves up. A half is told from what multiplying leaves in the last decimals: a quarter
 * of an hour at £16.06 is £4.02, though a computer makes it a hair less than £4.015.
 */
export const wholePence = (pounds: number) => Math.round(pounds * 100 + 1e-6) / 100;

/** Pounds added up to the penny: in whole numbers, or thousands of papers would drift. */
export const sumOf = (amounts: readonly number[]) =>
  wholePence(amounts.reduce((sum, pounds) => sum + Math.round(pounds * 10_000), 0) / 10_000);
