import { utcDay } from '@/lib/base/days';

/** What the service host's clock says, so that a phone whose own was put wrong doesn't act by it. */

const HOUR = 3_600_000;

/** When the host was last heard, by this phone's clock, and how far that was ahead of the host's then. */
let heard: { at: number; ahead: number } | undefined;

/** Notes the host's time from an answer that came `at` this moment. Some hosts only count, and a browser may hide it. */
export function noteHostTime(time: string | null | undefined, at = Date.now()) {
  const there = /\d:\d\d/.test(time ?? '') ? Date.parse(time!) : NaN;
  if (!Number.isNaN(there)) heard = { at, ahead: at - there };
}

/** The day where the host is; null as long as this phone hasn't heard from it, or since its own clock was put back. */
export const hostDay = () => (heard && Date.now() >= heard.at ? utcDay(new Date(Date.now() - heard.ahead)) : null);

/** Whether that is news: a phone that slept since may have had its clock put wrong or right. */
export const hasHeardLately = () => hostDay() !== null && Date.now() - heard!.at < HOUR;

/** Forgets what the host said, for a test that begins on another phone. */
export const forgetHostTime = () => void (heard = undefined);
