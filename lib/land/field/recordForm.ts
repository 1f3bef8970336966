import { readNumber } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import type { FieldEventKind } from '@/lib/store/land/fieldEvents';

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

/** Whether anything was put in yet. */
export const isBegun = (answers: RecordAnswers) =>
  Object.entries(NEW_RECORD).some(([name, empty]) => answers[name as keyof RecordAnswers] !== empty);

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
/** The number in a box; null where that is empty or holds anything else. */
export const numberIn = (typed: string) => (A_NUMBER.test(typed.trim()) ? readNumber(typed) : null);

/** Whether a box holds a number within these bounds, or nothing. */
function isWithin(typed: string, least: number, most: number) {
  const number = numberIn(typed);
  return !typed.trim() || (number !== null && number >= least && number <= most);
}

/** What keeps a record from being saved; null when nothing does. */
export function whatRecordLacks(kind: RecordKind, { crop, amount, ph, stockDays }: RecordAnswers): Words | null {
  if (kind === 'sown' && !crop.trim()) return ['Which crop was sown?', ''];
  if (asks(kind, 'amount') && !isWithin(amount, 0, MOST)) return ['The amount should be a number', ''];
  if (asks(kind, 'ph') && !isWithin(ph, 3, 9.5))
    return ['That pH doesn’t look right', 'Soil pH is usually between 4.5 and 8. Put it in like 6.2.'];
  if (asks(kind, 'stockDays') && !isWithin(stockDays, 0, MOST_DAYS))
    return ['Keep stock out', 'Put it in days — it’s on the label. Leave it empty if there’s nothing to keep to.'];
  return null;
}
