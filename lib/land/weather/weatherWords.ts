import { daysBetween, localDay } from '@/lib/base/days';
import { isNumber } from '@/lib/base/json';
import { shortDay } from '@/lib/base/when';
import { hourNow, rainSoFar, type WeatherAlert, type WeatherReport } from './weather';
import { dayName } from './weatherTexts';

/** The weather in two lines: the first alert, or else how warm it is. */
export function weatherStrip(report: WeatherReport, [first, ...others]: readonly WeatherAlert[], now = new Date()) {
  const temp = hourNow(report, now)?.temp;
  const place = report.place || 'Your farm';
  const more = others.length ? `+${others.length} more · ` : '';
  return {
    icon: first?.icon ?? ('cloud' as const),
    title: first?.title ?? (isNumber(temp) ? `${Math.round(temp)}°C · ${place}` : place),
    sub: more + (rainSoFar(report) ?? (hourNow(report, now) ? 'Tap for the next five days' : RUN_OUT)),
  };
}

const RUN_OUT = 'The forecast has run out: it needs signal.';

/** What stands in the place of alerts. */
export const noAlerts = (report: WeatherReport, now = new Date()) =>
  hourNow(report, now) ? 'Nothing in the forecast to plan round.' : RUN_OUT;

const twoDigits = (n: number) => String(n).padStart(2, '0');

/** Thu 16:05, or 12 Dec 16:05 where that wasn't the last Thursday */
export function dayAndTime(time: string, now = new Date()) {
  const at = new Date(time);
  const day = daysBetween(localDay(at), localDay(now)) < 7 ? dayName(at) : shortDay(localDay(at));
  return `${day} ${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`;
}

const HALF_DAY = 43_200_000;

const whole = (value: number | undefined, unit: string) => (isNumber(value) ? `${Math.round(value)}${unit}` : '');

/** The next six days: the highest and the lowest temperature, and how likely rain is. */
export const nextDays = ({ days }: Pick<WeatherReport, 'days'>, now = new Date()) =>
  days
    .filter(({ t }) => Date.parse(t) >= Number(now) - HALF_DAY)
    .slice(0, 6)
    .map(({ t, max, min, rainChanceDay }) => ({
      day: `${dayName(t)} ${new Date(t).getDate()}`,
      max: whole(max, '°') || '–',
      min: whole(min, '°'),
      rain: whole(rainChanceDay, '% rain'),
    }));
