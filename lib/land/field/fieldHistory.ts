import { isNumber, readObject } from '@/lib/base/json';
import { dayAndYear } from '@/lib/base/when';
import type { WeatherStamp } from '@/lib/land/weather/weather';
import {
  amountText,
  detailWords,
  EVENT_LABEL,
  type FieldEvent,
  type FieldEventDetails,
} from '@/lib/store/land/fieldEvents';
import { soilOf, soilText } from './lime';

/** How a field's records read in its history. */

const joined = (...parts: (string | null | false | undefined)[]) => parts.filter(Boolean).join(' · ');

export const kindText = ({ kind }: Pick<FieldEvent, 'kind'>) => EVENT_LABEL[kind] ?? kind;

/** 2025 · Winter wheat · 9.1 t/ha, a line for each harvest. */
export const yieldLines = (events: readonly FieldEvent[]) =>
  events
    .filter(({ kind }) => kind === 'harvest')
    .map((event) => joined(event.happenedOn.slice(0, 4), event.crop || 'crop', amountText(event)));

export const recordTitle = (event: FieldEvent) => joined(kindText(event), event.crop, amountText(event));

export const recordLine = (event: FieldEvent) =>
  joined(dayAndYear(event.happenedOn), event.product, detailText(event), event.note);

function detailText(event: FieldEvent) {
  const soil = soilOf(event);
  if (soil) return soilText(soil);
  const { group, weather } = readObject<FieldEventDetails>(event.details);
  return group ? '' : joined(...Object.values(detailWords(event)), weatherText(weather));
}

const MPH = 2.237; // in a metre a second

function weatherText(stamp?: Partial<WeatherStamp> | null) {
  const wind = isNumber(stamp?.wind) && `wind ${Math.round(stamp.wind * MPH)} mph`;
  const temp = isNumber(stamp?.temp) && `${Math.round(stamp.temp)}°C`;
  return [wind, temp].filter(Boolean).join(', ');
}
