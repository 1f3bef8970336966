import { addDays, daysBetween } from '@/lib/base/days';
import type { ForecastHour, GroundModel } from '@/lib/land/weather/weather';
import type { Actions } from '../host';
import { hash, pick, todayOf } from '../play';

/** The weather comes in spells of four days. A place has the same weather on a day whenever it is asked for. */
const SPELLS = [
  { rain: [0, 0], chance: [2, 20], wind: [1.5, 4], swing: 10 },
  { rain: [0, 0], chance: [5, 28], wind: [2, 5], swing: 8 },
  { rain: [1, 6], chance: [40, 70], wind: [3, 7], swing: 6 },
  { rain: [8, 22], chance: [75, 95], wind: [5, 11], swing: 4 },
] as const;

/** Mean °C and the millimetres that evaporate in a day, by month. */
const MEANS = [4, 4, 6, 8, 11, 14, 16, 16, 14, 11, 7, 5];
const DRYING = [0.4, 0.7, 1.3, 2, 2.7, 3.1, 3.1, 2.6, 1.8, 1, 0.5, 0.3];

const monthOf = (day: string) => Number(day.slice(5, 7)) - 1;
const tenths = (value: number) => Math.round(10 * value) / 10;
const sum = (values: readonly number[]) => tenths(values.reduce((total, value) => total + value, 0));

function dayAt(place: string, day: string) {
  const spell = pick(`${place} ${Math.floor(daysBetween('2000-01-01', day) / 4)}`, SPELLS)!;
  const draw = (name: 'rain' | 'chance' | 'wind') => {
    const [least, most] = spell[name];
    return least + (most - least) * hash(place, day, name);
  };
  const mean = MEANS[monthOf(day)]! - 3 + 6 * hash(place, day);
  return {
    mean,
    min: tenths(mean - spell.swing / 2),
    max: tenths(mean + spell.swing / 2),
    rain: tenths(draw('rain')),
    chance: Math.round(draw('chance')),
    wind: draw('wind'),
    rainFrom: Math.floor(16 * hash(place, day, 'from')),
  };
}

const RAINS_FOR = 8; // hours

function hourAt(place: string, t: string): ForecastHour {
  const { mean, min, max, rain, chance, wind, rainFrom } = dayAt(place, t.slice(0, 10));
  const hour = Number(t.slice(11, 13));
  const warmth = Math.cos(((hour - 15) / 12) * Math.PI);
  const isRaining = hour >= rainFrom && hour < rainFrom + RAINS_FOR;
  return {
    t,
    temp: tenths(mean + ((max - min) / 2) * warmth),
    rain: isRaining ? tenths(rain / RAINS_FOR) : 0,
    rainChance: isRaining ? chance : Math.round(chance / 4),
    wind: tenths(wind * (1 + warmth / 5)),
    gust: tenths(wind * (1.6 + warmth / 5)),
    humidity: Math.round(80 - 12 * warmth + (rain ? 6 : 0)),
  };
}

function groundAt(place: string, today: string): GroundModel {
  const span = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, i) => dayAt(place, addDays(today, from + i)));
  const [week, next] = [span(-7, 0), span(0, 7)];
  const mean = (days: typeof week) => sum(days.map((day) => day.mean)) / days.length;
  const rain7 = sum(week.map(({ rain }) => rain));
  const et07 = tenths(7 * DRYING[monthOf(today)]!);
  const warming = mean(span(-3, 0)) - mean(week);
  return {
    soil: {
      temp6: tenths(mean(week)),
      trend: Math.abs(warming) < 0.5 ? 'steady' : warming > 0 ? 'warming' : 'cooling',
      moistureWord: rain7 > 40 ? 'saturated' : rain7 > et07 ? 'wet' : rain7 > et07 / 2 ? 'moist' : 'dry',
    },
    water: { rain7, et07, balance7: tenths(rain7 - et07), rainNext7: sum(next.map(({ rain }) => rain)) },
    heat: heatSum(place, today),
    hutton: span(-7, 6).flatMap((day, i, days) => {
      const isBlightWeather = [days[i - 1], day].every((one) => one && one.min >= 10 && one.rain > 0);
      return isBlightWeather ? [addDays(today, i - 7)] : [];
    }),
  };
}

function heatSum(place: string, today: string): GroundModel['heat'] {
  const since = `${today.slice(0, 4)}-01-01`;
  let tsum = 0;
  let tsumReachedOn: string | undefined;
  for (let day = since; day <= today; day = addDays(day, 1)) {
    tsum += Math.max(0, dayAt(place, day).mean);
    if (tsum >= 200) tsumReachedOn ??= day;
  }
  return { tsum: Math.round(tsum), since, complete: true, tsumReachedOn };
}

const PLACES = ['Nether Nowhere', 'Little Pretending', 'Upper Madeup', 'Much Imagining'];

export const weather: Actions<'weather'> = {
  weather: (host, { lat, lng }) => {
    const place = `${lat.toFixed(1)} ${lng.toFixed(1)}`;
    const today = todayOf(host);
    const now = new Date(`${today}${new Date().toISOString().slice(10)}`);
    const hours = Array.from({ length: 72 }, (_, i) => {
      const hour = new Date(now);
      hour.setUTCHours(now.getUTCHours() + i, 0, 0, 0);
      return hourAt(place, hour.toISOString());
    });
    const days = Array.from({ length: 7 }, (_, i) => {
      const day = addDays(today, i);
      const { max, min, chance } = dayAt(place, day);
      return { t: `${day}T00:00:00.000Z`, max, min, rainChanceDay: chance };
    });
    const rainOf = (count: number) =>
      sum(Array.from({ length: count }, (_, i) => dayAt(place, addDays(today, i - count)).rain));
    return {
      place: pick(place, PLACES),
      fetchedAt: now.toISOString(),
      hours,
      days,
      rain48: rainOf(2),
      rain7: rainOf(7),
      ground: groundAt(place, today),
    };
  },
};
