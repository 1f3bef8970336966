import { addDays, isDay } from '@/lib/base/days';
import { readNumber } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import { sownCrop } from '@/lib/land/crops/crops';
import { weatherNow, type WeatherStamp } from '@/lib/land/weather/weather';
import { save, type Db } from '@/lib/store/db';
import {
  addFieldEvent,
  listFieldEvents,
  type FieldEvent,
  type FieldEventDetails,
  type FieldEventKind,
} from '@/lib/store/land/fieldEvents';
import { saveField, type FieldRecord } from '@/lib/store/land/fields';
import { fieldToChange } from './fieldForm';

/** What the form asks of each kind of record, beside its day and a note; the kinds stand as they are offered. */
const ASKED = {
  grazed: [],
  cut: ['amount'],
  slurry: ['product', 'amount'],
  muck: ['product', 'amount'],
  fertiliser: ['product', 'amount', 'rate', 'operator'],
  spray: ['product', 'rate', 'water', 'reason', 'stockDays', 'operator'],
  lime: ['product', 'amount'],
  sown: ['crop', 'product'],
  harvest: ['crop', 'amount'],
  reseeded: ['crop', 'product'],
  topped: [],
  soil_test: ['ph'],
  note: [],
} as const satisfies { readonly [Kind in FieldEventKind]?: readonly (keyof RecordAnswers)[] };

export type RecordKind = keyof typeof ASKED;
export const RECORD_KINDS = Object.keys(ASKED) as RecordKind[];

export const asks = (kind: RecordKind, answer: keyof RecordAnswers) =>
  (ASKED[kind] as readonly string[]).includes(answer);

/** The units that an amount may be in; the first is taken where none is chosen. */
const AMOUNT_UNITS: { readonly [Kind in RecordKind]?: readonly string[] } = {
  harvest: ['t/ha', 't/acre', 't total', 'bales'],
  cut: ['bales', 't total', 'clamp loads'],
  slurry: ['gal/acre', 'm³/ha', 'loads'],
  muck: ['t/acre', 't/ha', 'loads'],
  fertiliser: ['kg/ha', 'units N/acre', 'bags'],
  lime: ['t/acre', 't/ha'],
};

export type RecordAnswers = {
  /** Null for today, whichever day that is by then. */
  day: string | null;
  crop: string;
  product: string;
  amount: string;
  unit: string;
  rate: string;
  water: string;
  reason: string;
  stockDays: string;
  operator: string;
  ph: string;
  p: string;
  k: string;
  mg: string;
  note: string;
};

export const NEW_RECORD: RecordAnswers = {
  day: null,
  crop: '',
  product: '',
  amount: '',
  unit: '',
  rate: '',
  water: '',
  reason: '',
  stockDays: '',
  operator: '',
  ph: '',
  p: '',
  k: '',
  mg: '',
  note: '',
};

export const unitsFor = (kind: RecordKind) => AMOUNT_UNITS[kind] ?? [];

/** The chosen unit. One that was chosen for a record of another kind is none. */
export function unitOf(kind: RecordKind, { unit }: RecordAnswers) {
  const units = unitsFor(kind);
  return units.includes(unit) ? unit : (units[0] ?? null);
}

/** More than this, of whatever unit, is a wet thumb's. */
const MOST = 1_000_000;
/** No label keeps stock out for longer. */
const MOST_DAYS = 366;

/** A number and nothing else; a comma may part its thousands or stand for the point. */
const A_NUMBER = /^(\d{1,3}([,\s]\d{3})+|\d*)([.,]\d*)?$/;
const numberIn = (typed: string) => (A_NUMBER.test(typed.trim()) ? readNumber(typed) : null);

/** Whether a box holds a number within these bounds, or nothing. */
function isWithin(typed: string, least: number, most: number) {
  const number = numberIn(typed);
  return !typed.trim() || (number !== null && number >= least && number <= most);
}

/** What keeps a record from being saved; null when nothing does. */
export function whatRecordLacks(kind: RecordKind, { amount, ph, stockDays }: RecordAnswers): Words | null {
  if (asks(kind, 'amount') && !isWithin(amount, 0, MOST)) return ['The amount should be a number', ''];
  if (asks(kind, 'ph') && !isWithin(ph, 3, 9.5))
    return ['That pH doesn’t look right', 'Soil pH is usually between 4.5 and 8. Put it in like 6.2.'];
  if (asks(kind, 'stockDays') && !isWithin(stockDays, 0, MOST_DAYS))
    return ['Keep stock out', 'Put it in days — it’s on the label. Leave it empty if there’s nothing to keep to.'];
  return null;
}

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
export function whatFollows(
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
