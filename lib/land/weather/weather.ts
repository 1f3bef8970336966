import { todayHere, todayIso } from '@/lib/base/days';
import { areNear, boxAround } from '@/lib/land/lookUps/fieldRings';
import { isFresh, lookUp } from '@/lib/land/lookUps/lookUp';
import { phoneCall } from '@/lib/link/call';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { Point } from '@/lib/store/land/outlines';
import { metaOrNone } from '@/lib/store/meta';
import { readReport, type ForecastHour, type WeatherReport } from './weatherReport';

export { alertsFor, type WeatherAlert } from './weatherAlerts';
export type { ForecastDay, ForecastHour, GroundModel, WeatherReport } from './weatherReport';
export { groundLines, rainSoFar } from './weatherTexts';

declare module '@/lib/link/actions' {
  interface SyncActions {
    weather: { ask: { lat: number; lng: number }; reply: Partial<WeatherReport> };
  }
}

/** The middle of all that is drawn of the farm; null while nothing is. */
export function farmCentre(fields: readonly Pick<FieldRecord, 'geometry'>[]): Point | null {
  const box = boxAround(fields);
  return box && [(box[0] + box[2]) / 2, (box[1] + box[3]) / 2];
}

const KEPT_HOURS = 2;
const SAME_PLACE = 0.05; // degrees

/** How many hours its figures hold that tell of the days just past: rain "in the last 2 days", and the ground "this week". */
const RAIN_HOLDS = 24;
const GROUND_HOLDS = 72;

/** The report that the phone has kept, to be shown at once: however old, but without what has become untrue since. */
export async function savedWeather(): Promise<WeatherReport | null> {
  const report = readReport(await metaOrNone('weather'));
  if (!report) return null;
  const { rain48, rain7, ground, ...forecast } = report;
  return {
    ...forecast,
    ...(isFresh(report.fetchedAt, RAIN_HOLDS) && { rain48, rain7 }),
    ...(isFresh(report.fetchedAt, GROUND_HOLDS) && { ground }),
  };
}

/**
 * The weather at a point of the farm. It is asked anew after two hours, with `force`, and when the farm's middle has
 * moved; without a point or an answer it is what the phone has kept, or null.
 */
export async function getWeather(at: Point | null, force = false): Promise<WeatherReport | null> {
  const kept = await savedWeather();
  if (!at) return kept;
  if (kept?.at && areNear(kept.at, at, SAME_PLACE) && !force && isFresh(kept.fetchedAt, KEPT_HOURS)) return kept;
  const [lng, lat] = at;
  const ask = async () => readReport({ ...(await phoneCall('weather', { lat, lng })), at });
  return (await lookUp('weather', ask).catch(() => null)) ?? kept;
}

const FAR_OFF = 3 * 3_600_000;

/** The hour of the forecast that is nearest to now; null where none is within three hours. */
export function hourNow({ hours }: Pick<WeatherReport, 'hours'>, now = new Date()): ForecastHour | null {
  const away = ({ t }: ForecastHour) => Math.abs(Date.parse(t) - Number(now));
  const [first, ...others] = hours;
  if (!first) return null;
  const nearest = others.reduce((best, hour) => (away(hour) < away(best) ? hour : best), first);
  return away(nearest) <= FAR_OFF ? nearest : null;
}

/** The weather that a record of spraying or spreading carries. */
export type WeatherStamp = Pick<ForecastHour, 'wind' | 'gust' | 'temp' | 'humidity'> & {
  source: 'Met Office forecast';
};

/** The weather at the time of a record; null for one of another day, or where the forecast doesn't reach to now. */
export async function weatherNow(day: string): Promise<WeatherStamp | null> {
  if (day !== todayHere() && day !== todayIso()) return null;
  const report = await savedWeather();
  const hour = report && hourNow(report);
  if (!hour) return null;
  const { wind, gust, temp, humidity } = hour;
  return { wind, gust, temp, humidity, source: 'Met Office forecast' };
}
