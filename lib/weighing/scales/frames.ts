import { tagsFromWand } from '@/lib/herd/tags/wand';

/**
 * What a weigh scale sends, as a weight or a tag. A frame is the bytes of one Bluetooth value or of one line of a weigh
 * head on Wi-Fi. Nothing here ever fails: a frame that holds nothing gives null.
 */
export type Frame = readonly number[];

export type DecodedWeight = {
  kg: number;
  how: 'Tru-Test S3' | 'weight scale standard' | 'text with kg' | 'text';
  /** Only where the frame itself says it. */
  steady?: boolean;
};

/** Where Bluetooth scales of the standard kind say their weight. */
const isWeightMeasurement = (characteristic: string) => characteristic.toLowerCase().startsWith('00002a9d');

/** The services of Bluetooth's own kinds, 1800 to 185F. A maker's own, through which scales send text, has another number. */
export const isStandard = (service: string) => /^000018[0-5]/i.test(service);

/**
 * Whether a frame can hold a weight or a tag at all. The standard services tell a device's name, battery, clock or
 * serial number: a battery at 57% would read as 9 kg.
 */
export const isAboutAnimals = (service: string, characteristic: string) =>
  isWeightMeasurement(characteristic) || !isStandard(service);

/** An S3's number has no sign: a little below zero it is one near the top, which no weigh bars would bear. */
const belowZero = (raw: number) => (raw > 60_000 ? raw - 65_536 : raw);

export function decode(characteristic: string, frame: Frame): DecodedWeight | null {
  if (!isWeightMeasurement(characteristic) || frame.length < 3) return textWeight(frame);
  const raw = frame[1]! + frame[2]! * 256;
  if (frame.length === 15 && frame[0] === 4)
    return { kg: belowZero(raw) / 20, how: 'Tru-Test S3', steady: frame[10] === 0 };
  if (raw === 0xffff) return null; // the measurement failed
  return { kg: frame[0]! & 1 ? (raw / 100) * POUND : raw / 200, how: 'weight scale standard' };
}

/** In kilos. */
export const POUND = 0.453592;

const TEXT_WEIGHT = /(-?)0*(\d{1,4})(?:[.,](\d{1,2}))?\s*(kg|KG|Kg|[Ll][Bb])?/;

function textWeight(frame: Frame): DecodedWeight | null {
  if (!frame.every((byte) => isPrintable(byte) || [0, 10, 13].includes(byte))) return null;
  const [found, minus, whole, part = '0', unit] = TEXT_WEIGHT.exec(textOf(frame)) ?? [];
  if (!found) return null;
  const weight = Number(`${minus}${whole}.${part}`);
  if (unit?.toUpperCase() === 'LB') return { kg: weight * POUND, how: 'text' };
  return { kg: weight, how: unit ? 'text with kg' : 'text' };
}

/** The first tag in a frame. */
export const tagIn = (characteristic: string, frame: Frame): string | null =>
  isWeightMeasurement(characteristic) ? null : (tagsFromWand(textOf(frame, ' '))[0] ?? null);

const TAGS = /UK(?:[ -]?\d){12}(?!\d)|\d{3} ?\d{12}(?!\d)/g;
const DATES = /(?<!\d)\d{1,2}[/:-]\d{1,2}(?:[/:-]\d{2,4})?(?!\d)/g;
const NUMBERS = /(?<![\d.])0*(\d{1,4})(?:[.,](\d{1,2}))?\s*(KG|LB)?(?![\d.])/g;

/** The weight, in kilos, that came in one frame with a tag; null where it holds none, or more than one. */
export function weightWithTag(frame: Frame): number | null {
  const text = textOf(frame, ' ').toUpperCase().replace(TAGS, ' ').replace(DATES, ' ');
  const weights = [...text.matchAll(NUMBERS)]
    .filter(([, , part, unit]) => part || unit)
    .map(([, whole, part = '0', unit]) => Number(`${whole}.${part}`) * (unit === 'LB' ? POUND : 1))
    .filter((kg) => kg >= 5 && kg <= 2000);
  return weights.length === 1 ? weights[0]! : null;
}

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** The bytes of a Base64 text; whatever doesn't belong there is skipped. */
export function bytesOf(base64?: string | null): number[] {
  const bytes: number[] = [];
  let bits = 0;
  let waiting = 0;
  for (const letter of base64 ?? '') {
    const value = ALPHABET.indexOf(letter);
    if (value < 0) continue;
    bits = ((bits << 6) | value) & 0xffff;
    waiting += 6;
    if (waiting < 8) continue;
    waiting -= 8;
    bytes.push((bits >> waiting) & 0xff);
  }
  return bytes;
}

export const hexOf = (frame: Frame) => frame.map((byte) => byte.toString(16).padStart(2, '0')).join(' ');

const isPrintable = (byte: number) => byte >= 32 && byte <= 126;

/** The frame as text, with `other` in place of every byte that is no letter, digit or sign. */
export const textOf = (frame: Frame, other = '.') =>
  frame.map((byte) => (isPrintable(byte) ? String.fromCharCode(byte) : other)).join('');
