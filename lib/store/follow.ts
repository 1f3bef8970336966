import { localDay, todayIso } from '@/lib/base/days';
import { onPackChange, pack } from '@/lib/base/regions';
import { onForeground } from '@/lib/device/appState';
import { revision } from './db';

/** What a reading goes by: the records as they stand, the region's rules and the day, the records' own and the phone's. */
const now = () => `${revision.get()} ${pack().region} ${todayIso()} ${localDay(new Date())}`;

/** Nobody sees a screen change faster than this, in milliseconds. */
const BLINK = 200;
const LONGEST_WAIT = 10_000;
const MINUTE = 60_000;

/**
 * Keeps what was read from the records up to date for as long as somebody looks at it. `read` says whether it went
 * well. To look is to call the function given here: it reads unless nothing has changed since the last time, and again
 * whenever records or the region change or a new day begins, until the function that it returns is called.
 */
export function follow(read: () => Promise<boolean>) {
  let seen: string | undefined;
  let reading = false;
  let looking = false;
  let next = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const look = async () => {
    timer = undefined;
    if (reading || seen === now()) return;
    reading = true;
    const began = Date.now();
    const from = now();
    seen = (await read().catch(() => false)) ? from : undefined;
    // A farm's first records come in for minutes: five parts of the time are theirs, and one is for who watches.
    next = Date.now() + Math.max(BLINK, 5 * (Date.now() - began));
    reading = false;
    if (from !== now()) soon();
  };
  const soon = () => {
    if (!looking || reading) return;
    const wait = Math.min(Math.max(0, next - Date.now()), LONGEST_WAIT); // the phone's clock may be put back
    timer ??= setTimeout(() => void look(), wait);
  };

  return () => {
    looking = true;
    void look();
    // A phone that slept keeps no timer to the minute, so none is set for midnight.
    const clock = setInterval(soon, MINUTE);
    const stops = [revision.listen(soon), onPackChange(soon), onForeground(soon)];
    return () => {
      looking = false;
      clearInterval(clock);
      clearTimeout(timer);
      timer = undefined;
      for (const stop of stops) stop();
    };
  };
}
