import { utcDay } from '@/lib/base/days';

/** What the service host's clock says, so that a phone whose own was put wrong doesn't act by it. */

const DAY = 86_400_000;

/** When the host was last heard, by this phone's clock, and how far that was ahead of the host's then. */
let heard: { at: number; ahead: number } | undefined;

/** Notes the host's time from an answer that came `at` this moment. Some hosts only count, and a browser may hide it. */
export function noteHostTime(time: string | null | undefined, at = Date.now()) {
  const there = /\d:\d\d/.test(time ?? '') ? Date.parse(time!) : NaN;
  if (!Number.isNaN(there)) heard = { at, ahead: at - there };
}

/** The day where the host is; null where this phone hasn't heard from it for a day: its own clock may have been put wrong. */
export function hostDay() {
  const since = heard ? Date.now() - heard.at : -1;
  return heard && since >= 0 && since < DAY ? utcDay(new Date(Date.now() - heard.ahead)) : null;
}

/** Forgets what the host said, for a test that begins on another phone. */
export const forgetHostTime = () => void (heard = undefined);
