import { groundAlerts } from './groundAlerts';
import type { ForecastDay, ForecastHour, WeatherReport } from './weatherReport';
import { dayName, hm } from './weatherTexts';

export type WeatherAlert = {
  key: 'blight' | 'sodden' | 'grass' | 'tsum' | 'rain' | 'frost' | 'chill' | 'heat' | 'spray' | 'dry';
  icon: 'leaf' | 'rain' | 'cloud' | 'sheep' | 'sun';
  title: string;
  sub: string;
};

type Found = WeatherAlert | null;
type Hours = readonly ForecastHour[];

const HOUR = 3_600_000;
const begins = ({ t }: { t: string }) => Date.parse(t);

/** What the weather asks a farmer to plan round. Nothing follows from a forecast that has run out. */
export function alertsFor(
  report: WeatherReport | null | undefined,
  { potatoes }: { potatoes: boolean },
  now = new Date(),
): WeatherAlert[] {
  const hours = (report?.hours ?? []).filter((hour) => begins(hour) >= Number(now) - HOUR);
  if (!report || !hours.length) return [];
  return [
    ...(report.ground ? groundAlerts(report.ground, potatoes, now) : []),
    rain(hours, now),
    frost(hours, now),
    chill(hours, now),
    heat(hours),
    spray(hours, now),
    dry(report.days, now),
  ].filter((alert) => alert !== null);
}

/** 7am Thu */
const at = ({ t }: ForecastHour) => `${hm(t)} ${dayName(t)}`;

const within = (hours: Hours, now: Date, ahead: number) =>
  hours.filter((hour) => begins(hour) < Number(now) + ahead * HOUR);

function rain(hours: Hours, now: Date): Found {
  const day = within(hours, now, 24);
  const fallIn = ({ rain = 0 }: ForecastHour) => rain;
  const total = day.reduce((sum, hour) => sum + fallIn(hour), 0);
  if (Math.round(total * 100) < 1000) return null; // tenths don't add up to whole ones in a computer
  const wettest = day.reduce((most, hour) => (fallIn(hour) > fallIn(most) ? hour : most));
  return {
    key: 'rain',
    icon: 'rain',
    title: `Heavy rain coming · ${Math.round(total)} mm`,
    sub: `Wettest around ${at(wettest)}. No slurry or fertiliser before it.`,
  };
}

/** Nine in the morning, so many days after a time. */
const nineAfter = (time: Date, days: number) =>
  Number(new Date(time.getFullYear(), time.getMonth(), time.getDate() + days, 9));

/** The coldest hour still to come, of the first night with a frost: after midnight two nights lie ahead. */
function frost(hours: Hours, now: Date): Found {
  const tempIn = ({ temp = 1 }: ForecastHour) => temp;
  const ahead = hours.filter((hour) => begins(hour) >= Number(now) && begins(hour) < nineAfter(now, 1));
  const first = ahead.find((hour) => tempIn(hour) <= 0);
  if (!first) return null;
  const from = new Date(first.t);
  const night = ahead.filter((hour) => begins(hour) < nineAfter(from, Number(from.getHours() >= 9)));
  const coldest = night.reduce((least, hour) => (tempIn(hour) < tempIn(least) ? hour : least));
  return {
    key: 'frost',
    icon: 'cloud',
    title: 'Frost tonight',
    sub: `Down to ${Math.round(tempIn(coldest))}°C by ${hm(coldest.t)}. Check troughs.`,
  };
}

function chill(hours: Hours, now: Date): Found {
  const month = now.getMonth() + 1;
  if (month < 2 || month > 5) return null;
  const harsh = hours.slice(0, 18).find(({ temp = 9, rain = 0, wind = 0 }) => temp < 5 && rain > 0.2 && wind > 5);
  if (!harsh) return null;
  return {
    key: 'chill',
    icon: 'sheep',
    title: 'Cold, wet and windy for lambs',
    sub: `From about ${at(harsh)}. Shelter or bring in the youngest.`,
  };
}

function heat(hours: Hours): Found {
  const hot = hours.slice(0, 36).find(({ temp = 0 }) => temp >= 25);
  if (!hot) return null;
  return {
    key: 'heat',
    icon: 'sun',
    title: `Hot · ${Math.round(hot.temp!)}°C`,
    sub: 'Plenty of water and shade for stock.',
  };
}

const isFitToSpray = ({ rain = 0, rainChance = 0, wind = 0, temp = 0 }: ForecastHour) =>
  rain === 0 && rainChance < 30 && wind >= 1 && wind <= 4 && temp > 3;

function spray(hours: Hours, now: Date): Found {
  let run: ForecastHour[] = [];
  for (const hour of within(hours, now, 72)) {
    const clock = new Date(hour.t).getHours();
    if (clock < 7 || clock > 19) continue;
    const last = run.at(-1);
    const isGood = isFitToSpray(hour);
    if (isGood && (!last || begins(hour) - begins(last) <= HOUR)) run.push(hour);
    else if (run.length >= 3) break;
    else run = isGood ? [hour] : [];
  }
  const [first] = run;
  if (!first || run.length < 3) return null;
  return {
    key: 'spray',
    icon: 'leaf',
    title: `Spray window ${dayName(first.t)} ${hm(first.t)}–${hm(begins(run.at(-1)!) + HOUR)}`,
    sub: 'Dry, light wind. Check the label and the wind direction on the day.',
  };
}

function dry(days: readonly ForecastDay[], now: Date): Found {
  const ahead = days.filter((day) => begins(day) >= Number(now) - 12 * HOUR);
  const isDry = ({ rainChanceDay = 100 }: ForecastDay) => rainChanceDay < 30;
  const from = ahead.findIndex((_, i) => i + 2 < ahead.length && ahead.slice(i, i + 3).every(isDry));
  const [first, , third] = from < 0 ? [] : ahead.slice(from);
  if (!first || !third) return null;
  return {
    key: 'dry',
    icon: 'sun',
    title: `Dry spell ${dayName(first.t)}–${dayName(third.t)}`,
    sub: 'Three dry days: good for silage, hay or muck.',
  };
}
