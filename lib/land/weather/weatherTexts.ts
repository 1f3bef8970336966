import { SHORT_WEEKDAYS } from '@/lib/base/days';
import { shortDay } from '@/lib/base/when';
import type { GroundModel, WeatherReport } from './weatherReport';

/** How the weather is put into words, in the farm's own time. */

type Time = string | number | Date;

/** 7am, noon, 1pm, midnight */
export function hm(time: Time) {
  const hour = new Date(time).getHours();
  if (hour === 0) return 'midnight';
  if (hour === 12) return 'noon';
  return hour < 12 ? `${hour}am` : `${hour - 12}pm`;
}

/** Thu */
export const dayName = (time: Time) => SHORT_WEEKDAYS[new Date(time).getDay()]!;

/** What the model says of the ground, in up to three lines. */
export function groundLines(ground?: GroundModel | null, now = new Date()): string[] {
  if (!ground) return [];
  const { soil, water, heat } = ground;
  const lines: string[] = [];
  if (soil.temp6 !== undefined) {
    const trend = soil.trend && soil.trend !== 'steady' ? `, ${soil.trend}` : '';
    const moisture = soil.moistureWord ? ` · ${soil.moistureWord}` : '';
    lines.push(`Soil ${soil.temp6}°C at 6 cm this week${trend}${moisture}`);
  }
  if (water.rain7 !== undefined && water.et07 !== undefined) {
    const next = water.rainNext7 === undefined ? '' : ` · next 7: about ${Math.round(water.rainNext7)} mm`;
    lines.push(`Last 7 days: ${Math.round(water.rain7)} mm rain, ${Math.round(water.et07)} mm evaporated${next}`);
  }
  if (heat && now.getMonth() < 4) {
    const from = heat.since ? ` since ${shortDay(heat.since)}` : '';
    const since = heat.complete ? ' since 1 Jan' : `${from} (part year)`;
    const reached = heat.tsumReachedOn ? ` · 200 on ${shortDay(heat.tsumReachedOn)}` : '';
    lines.push(`T-sum ${heat.tsum}${since}${reached}`);
  }
  return lines;
}

/** 12 mm in the last 2 days · 30 mm this week */
export function rainSoFar({ rain48, rain7 }: Pick<WeatherReport, 'rain48' | 'rain7'>) {
  if (rain48 === undefined) return null;
  const week = rain7 === undefined ? '' : ` · ${Math.round(rain7)} mm this week`;
  return `${Math.round(rain48)} mm in the last 2 days${week}`;
}
