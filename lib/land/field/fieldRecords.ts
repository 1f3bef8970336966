import { addDays, isDay } from '@/lib/base/days';
import { sownCrop } from '@/lib/land/crops/crops';
import { weatherNow, type WeatherStamp } from '@/lib/land/weather/weather';
import { save, type Db } from '@/lib/store/db';
import { addFieldEvent, listFieldEvents, type FieldEvent, type FieldEventDetails } from '@/lib/store/land/fieldEvents';
import { saveField, type FieldRecord } from '@/lib/store/land/fields';
import { fieldToChange } from './fieldForm';
import { asks, numberIn, unitOf, type RecordAnswers, type RecordKind } from './recordForm';

const words = (typed: string) => typed.trim() || null;
const index = (typed: string) => typed.replace(/\s/g, '') || null;

function detailsOf(kind: RecordKind, answers: RecordAnswers, weather: WeatherStamp | null): FieldEventDetails | null {
  if (asks(kind, 'ph')) {
    const { ph, p, k, mg } = answers;
    return { ph: numberIn(ph), p: index(p), k: index(k), mg: index(mg) };
  }
  if (!asks(kind, 'rate')) return null;
  const given = (name: 'rate' | 'water' | 'operator' | 'reason') => (asks(kind, name) ? words(answers[name]) : null);
  return {
    rate: given('rate'),
    water: given('water'),
    operator: given('operator'),
    reason: given('reason'),
    weather,
  };
}

/** The record as it is kept. What was typed for another kind, and isn't asked of this one, stays out of it. */
export function recordOf(kind: RecordKind, answers: RecordAnswers, day: string, weather: WeatherStamp | null = null) {
  const given = (name: 'crop' | 'product') => (asks(kind, name) ? words(answers[name]) : null);
  const amount = asks(kind, 'amount') ? numberIn(answers.amount) : null;
  const details = detailsOf(kind, answers, weather);
  return {
    kind,
    happenedOn: day,
    crop: given('crop'),
    product: given('product'),
    amount,
    amountUnit: amount === null ? null : unitOf(kind, answers),
    details: details && JSON.stringify(details),
    note: words(answers.note),
  };
}

type Follows = Partial<Pick<FieldRecord, 'stockOutUntil' | 'crop'>>;

/**
 * What a record changes on its field: a spray keeps stock out, never for less long than it is kept out already; a sowing
 * says what grows there, unless something was sown later.
 */
function whatFollows(
  kind: RecordKind,
  { stockDays, crop }: RecordAnswers,
  day: string,
  { stockOutUntil }: Pick<FieldRecord, 'stockOutUntil'>,
  events: readonly FieldEvent[],
): Follows {
  if (kind === 'spray') {
    const days = Math.ceil(numberIn(stockDays) ?? 0);
    const until = addDays(day, days);
    return days > 0 && !(isDay(stockOutUntil) && stockOutUntil > until) ? { stockOutUntil: until } : {};
  }
  const later = events.some((event) => event.happenedOn > day && sownCrop(event));
  return kind === 'sown' && crop.trim() && !later ? { crop: crop.trim() } : {};
}

/** Keeps a record and what follows from it, and says what that was. */
export async function saveRecord(
  fieldId: string,
  kind: RecordKind,
  answers: RecordAnswers,
  day: string,
  open?: Db,
): Promise<Follows> {
  const weather = asks(kind, 'rate') ? await weatherNow(day).catch(() => null) : null;
  return save(async (db) => {
    const field = await fieldToChange(fieldId, db);
    const follows = whatFollows(kind, answers, day, field, await listFieldEvents(fieldId, db));
    await addFieldEvent({ fieldId, ...recordOf(kind, answers, day, weather) }, db);
    if (Object.keys(follows).length) await saveField({ id: fieldId, ...follows }, db);
    return follows;
  }, open);
}
