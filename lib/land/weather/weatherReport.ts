import { isDay } from '@/lib/base/days';
import { isNumber, isObject } from '@/lib/base/json';
import { isTime, numbersOf } from '@/lib/land/lookUps/lookUp';
import { isPoint, type Point } from '@/lib/store/land/outlines';

/** The farm's forecast as the service host gives it. Any of the figures may be missing. */
export type WeatherReport = {
  place?: string;
  fetchedAt: string;
  hours: ForecastHour[];
  days: ForecastDay[];
  /** Millimetres in the last 48 hours and in the last 7 days. */
  rain48?: number;
  rain7?: number;
  ground?: GroundModel;
  /** Where it was asked for. */
  at?: Point;
};

/** `t` is when the hour begins. Temperature in °C, rain in mm, its chance in per cent, wind in metres a second. */
export type ForecastHour = { t: string } & { [K in (typeof HOURLY)[number]]?: number };
const HOURLY = ['temp', 'rain', 'rainChance', 'wind', 'gust', 'humidity'] as const;

export type ForecastDay = { t: string } & { [K in (typeof DAILY)[number]]?: number };
const DAILY = ['max', 'min', 'rainChanceDay'] as const;

/** How the ground is: modelled, not measured. */
export type GroundModel = {
  /** The mean temperature at 6 cm over the week, with words for where it is going and how wet it is. */
  soil: { temp6?: number; trend?: string; moistureWord?: string };
  /** Millimetres of rain and evaporation: of the last 7 days, what is left of one over the other, and of the next 7. */
  water: { [K in (typeof WATER)[number]]?: number };
  /** The grass heat sum since a day, and when it reached 200; complete when counted from 1 January. */
  heat?: { tsum: number; since?: string; complete: boolean; tsumReachedOn?: string };
  /** The days that meet the Hutton Criteria for potato blight. */
  hutton: string[];
};
const WATER = ['rain7', 'et07', 'balance7', 'rainNext7'] as const;

type Unread<Known> = { [K in keyof Known]?: unknown };

/** Reads a report as it came or was kept: what doesn't read is left out of it. Null where it is none at all. */
export function readReport(value: Unread<WeatherReport> | null): WeatherReport | null {
  const { place, fetchedAt, hours, days, ground, at } = value ?? {};
  if (!isTime(fetchedAt)) return null;
  return {
    fetchedAt,
    hours: readTimes(hours, HOURLY),
    days: readTimes(days, DAILY),
    ...numbersOf(value!, ['rain48', 'rain7']),
    ...withTexts({ place }),
    ...(isObject(ground) && readGround(ground)),
    ...(isPoint(at) && { at }),
  };
}

const readTimes = <Key extends string>(value: unknown, keys: readonly Key[]) =>
  (Array.isArray(value) ? value : []).flatMap((entry: unknown) => {
    const { t } = (isObject(entry) ? entry : {}) as { t?: unknown };
    return isTime(t) ? [{ t, ...numbersOf(entry as object, keys) }] : [];
  });

/** A model of the ground without its soil or its water is none. */
function readGround({ soil, water, heat, hutton }: Unread<GroundModel>): { ground?: GroundModel } {
  if (!isObject(soil) || !isObject(water)) return {};
  const { trend, moistureWord } = soil as Unread<GroundModel['soil']>;
  return {
    ground: {
      soil: { ...numbersOf(soil, ['temp6']), ...withTexts({ trend, moistureWord }) },
      water: numbersOf(water, WATER),
      ...(isObject(heat) && readHeat(heat)),
      hutton: Array.isArray(hutton) ? hutton.filter(isDay) : [],
    },
  };
}

function readHeat({ tsum, since, complete, tsumReachedOn }: Unread<NonNullable<GroundModel['heat']>>) {
  if (!isNumber(tsum)) return {};
  const days = { ...(isDay(since) && { since }), ...(isDay(tsumReachedOn) && { tsumReachedOn }) };
  return { heat: { tsum, complete: complete === true, ...days } };
}

const withTexts = <Key extends string>(texts: { [K in Key]: unknown }) =>
  Object.fromEntries(Object.entries(texts).filter(([, text]) => typeof text === 'string' && text)) as {
    [K in Key]?: string;
  };
