import { todayHere } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { asTyped, isObject, readJson } from '@/lib/base/json';
import { readPaper, unreadOf, type Unread } from '@/lib/link/papers/readPaper';
import { outCategory } from '@/lib/money/categories';

/** What the forms for photographed papers have in common. */

export type PaperKind<Reading extends object, Answers extends object> = {
  mode: 'bill' | 'receipt';
  /** How long the service host may take over a photo. */
  seconds: number;
  /** What the form says meanwhile, and when nothing came of it. */
  wait: string;
  unread: (why: Unread) => string;
  /** What a reading fills in; it leaves out what the paper doesn't say. */
  answers: (reading: Reading) => Partial<Answers>;
  lines: (reading: Reading) => PaperLines;
};

/** What belongs in other records than the books, as it was read off the paper. */
export type PaperLines = { medicines: ReadLine[]; inputs: ReadLine[] };
export type ReadLine = Record<string, string>;

export const NO_LINES: PaperLines = { medicines: [], inputs: [] };

/** Has a photo read. Null once `signal` tells that nobody waits for it any more. */
export async function readAs<Reading extends object>(
  { mode, seconds, unread }: Pick<PaperKind<Reading, object>, 'mode' | 'seconds' | 'unread'>,
  imageBase64: string,
  signal: AbortSignal,
): Promise<{ reading: Reading; note?: undefined } | { reading?: undefined; note: string } | null> {
  const read = await readPaper(mode, { imageBase64 }, { seconds, signal });
  if (signal.aborted) return null;
  const reading = (read.reply as Record<string, unknown> | undefined)?.[mode];
  if (isObject(reading)) return { reading: reading as Reading };
  return { note: unread(unreadOf(read)) };
}

/** A reading that a form was opened with, as JSON text; none where that holds no object. */
export function readingIn<Reading extends object>(prefill?: string) {
  const reading = readJson(prefill);
  return isObject(reading) ? (reading as Reading) : undefined;
}

/** A reading's category; one that the books don't have is "Other", as they would count it. */
export const categoryRead = (key: unknown) => asTyped(key) && outCategory(asTyped(key)).key;

/** The answers that there are. */
export const given = <Answers extends object>(answers: Answers) =>
  Object.fromEntries(Object.entries(answers).filter(([, value]) => value !== '')) as Partial<Answers>;

export const linesOf = ({ medicines, inputs }: { medicines?: unknown; inputs?: unknown }): PaperLines => ({
  medicines: readLines(medicines),
  inputs: readLines(inputs),
});

const readLines = (lines: unknown): ReadLine[] =>
  (Array.isArray(lines) ? lines : [])
    .filter(isObject)
    .map((line) => Object.entries(line).map(([name, value]) => [name, asTyped(value)] as const))
    .map((details) => Object.fromEntries(details.filter(([, text]) => text)));

/** The day that a paper was made out. The books go by it, so what is no day yet or no day at all is none. */
export function paperDay(text: unknown, today = todayHere()) {
  const day = toIsoDay(text);
  return day && day <= today ? day : null;
}
