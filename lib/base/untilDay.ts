import { isDay } from './days';

/** Holds a wizard's step back for as long as its day doesn't read. */
export const untilDay = (day: string) => ({ ready: isDay(day), missing: 'Put the date in like 2026-10-05.' });
