import { isDay } from './days';
import { isNumber, isObject } from './json';

/**
 * Reads what came from outside, or was stored as it came. A reader gives the value as its type has it, and undefined where it
 * is something else:
 *
 *   const readFarm = shape({ name: textIn, acres: numberIn }, { ponds: numberIn });
 *   readFarm({ name: 'Hill', acres: '12.50', ponds: 'two' }); // { name: 'Hill', acres: 12.5 }
 *   readFarm({ name: 'Hill' }); // undefined
 */
export type Reader<Value> = (value: unknown) => Value | undefined;

/** No name, address or note is as long, and a screen would draw it for minutes. */
const LONGEST = 50_000;

export const textIn: Reader<string> = (value) => {
  if (typeof value === 'string') return value.length <= LONGEST ? value : undefined;
  return isNumber(value) ? String(value) : undefined;
};

/** A day that the calendar has. */
export const dayIn: Reader<string> = (value) => (isDay(value) ? value : undefined);

/** A moment that it has. */
export const timeIn: Reader<string> = (value) =>
  typeof value === 'string' && !isNaN(Date.parse(value)) ? value : undefined;

/** Numbers come as text, too: "950.00". */
export const numberIn: Reader<number> = (value) => {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return isNumber(number) ? number : undefined;
};

export const yesNoIn: Reader<boolean> = (value) =>
  typeof value === 'boolean' || value === 1 || value === 0 ? !!value : undefined;

/** A list's entries as far as they read. */
export const listIn =
  <Entry>(read: Reader<Entry>): Reader<Entry[]> =>
  (value) =>
    Array.isArray(value) ? value.map(read).filter((entry) => entry !== undefined) : undefined;

/** A list all of whose entries read: without one of them a sum would be wrong. */
export const allIn =
  <Entry>(read: Reader<Entry>): Reader<Entry[]> =>
  (value) => {
    const entries = listIn(read)(value);
    return entries?.length === (value as unknown[])?.length ? entries : undefined;
  };

/** An object that is a list by names, likewise. */
export const byNameIn =
  <Member>(read: Reader<Member>): Reader<Record<string, Member>> =>
  (value) => {
    if (!isObject(value) || Array.isArray(value)) return undefined;
    const members = allIn(read)(Object.values(value));
    return members && Object.fromEntries(Object.keys(value).map((name, i) => [name, members[i]!]));
  };

/** One of a few words. */
export const oneOf =
  <const Words extends readonly string[]>(words: Words): Reader<Words[number]> =>
  (value) =>
    words.find((word) => word === value);

/** A value that may be left out; `none` stands for it then. */
export const maybe =
  <Value>(read: Reader<Value>, none: Value): Reader<Value> =>
  (value) =>
    value === null || value === undefined ? none : read(value);

/** A text that may be left out. */
export const wordsIn = maybe(textIn, '');

type Readers = Record<string, Reader<unknown>>;
type Read<Members> = { [Name in keyof Members]: Members[Name] extends Reader<infer Value> ? Value : never };

/** An object that has every `needed` member; of the `others` it has those that read. */
export function shape<Needed extends Readers, Others extends Readers = Record<never, never>>(
  needed: Needed,
  others = {} as Others,
): Reader<Read<Needed> & Partial<Read<Others>>> {
  const names = Object.keys(needed);
  const readers = Object.entries({ ...needed, ...others });
  return (value) => {
    if (!isObject(value)) return undefined;
    const read: Record<string, unknown> = {};
    for (const [name, reader] of readers) {
      const member = reader((value as Record<string, unknown>)[name]);
      if (member !== undefined) read[name] = member;
    }
    return names.every((name) => name in read) ? (read as Read<Needed> & Partial<Read<Others>>) : undefined;
  };
}
