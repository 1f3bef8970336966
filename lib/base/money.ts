/** Pounds rounded to whole pence, halves up. */
export const wholePence = (pounds: number) => Math.round(pounds * 100) / 100;
