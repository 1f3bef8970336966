import {
  allIn,
  byNameIn,
  dayIn,
  listIn,
  maybe,
  numberIn,
  oneOf,
  shape,
  textIn,
  wordsIn,
  yesNoIn,
  type Reader,
} from '@/lib/base/shape';
import { sendNewest } from '@/lib/books/hmrc';
import { mayHaveArrived, type MayHaveArrived } from '@/lib/books/mayHaveArrived';
import { ask } from '@/lib/link/ask';
import { getFarmCode } from '@/lib/link/call';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { farmYears } from '@/lib/money/periods';
import type { BusinessType } from '@/lib/store/money/business';
import { getYearEnd } from '@/lib/store/money/vatAndYearEnd';

/**
 * A draft of a year's accounts. The service host works it out from the farm's records and from what only the farmer knows,
 * and keeps those answers. Amounts are pounds, days "YYYY-MM-DD".
 */

export type AccountsYear = { from: string; to: string };

/** As they stood on the year's last day. */
export type YearEndAnswers = {
  /** Overdrawn is below 0. */
  bank: { name: string; balance: number }[];
  loans: { name: string; balance: number }[];
  /** Machines and buildings held before this year, at the value in last year's accounts. */
  assetsBefore: { name: string; value: number }[];
  /** Feed, fertiliser and fuel, all together; null where nobody said. */
  stockOnHand: number | null;
  /** All stock a year before. */
  openingStock: number | null;
  /** Market value a head, by the key of the pack's livestock row. */
  livestockMarket: Record<string, number>;
  /** The farm has made the herd basis election with HMRC. */
  herdBasis: boolean;
  /** In per cent, as are the partners' shares. */
  privateUse: { vehicle: number; office: number; power: number };
  partners: { name: string; share: number }[];
};

export type LivestockRow = { key: string; label: string; count: number };

export type YearEndPack = {
  /** Empty where the farm hasn't said. */
  type: BusinessType | '';
  /** Of a sole trader or partnership. */
  taxableProfit?: number;
  /** Of a company. */
  adjustedProfit?: number;
  books: { profit: number };
  /** The change over the year, and what was held at its end. */
  stock: { stockChange: number; livestock: { rows: LivestockRow[] } };
  /** The annual investment allowance claimed on machines and kit. */
  capital: { aia: number };
  to: string;
  notes: string[];
  partners: { name: string; profit: number }[];
};

/** What the assistant makes of the year, and what it expects the accountant to ask. */
export type YearEndNotes = { summary: string; questions: string[] };

export type YearEndRecord = {
  answers: Partial<YearEndAnswers>;
  pack: YearEndPack;
  notes?: YearEndNotes | null;
  /** Last year's pack is there, and says what the stock was worth when this year began. */
  hasPrevious: boolean;
};

const balancesIn = maybe(allIn(shape({ name: wordsIn, balance: numberIn })), []);
const sumIn = maybe<number | null>(numberIn, null);
const shareIn = maybe(numberIn, 0);

/** Nothing is left out of these: the next save would take it away for good. */
const answersIn: Reader<YearEndAnswers> = shape({
  bank: balancesIn,
  loans: balancesIn,
  assetsBefore: maybe(allIn(shape({ name: wordsIn, value: numberIn })), []),
  stockOnHand: sumIn,
  openingStock: sumIn,
  livestockMarket: maybe(byNameIn(numberIn), {}),
  herdBasis: maybe(yesNoIn, false),
  privateUse: maybe(shape({ vehicle: shareIn, office: shareIn, power: shareIn }), { vehicle: 0, office: 0, power: 0 }),
  partners: maybe(allIn(shape({ name: wordsIn, share: shareIn })), []),
});

const packIn: Reader<YearEndPack> = shape({
  type: maybe<YearEndPack['type']>(oneOf(['', 'sole', 'partnership', 'company']), ''),
  taxableProfit: maybe(numberIn, 0),
  adjustedProfit: maybe(numberIn, 0),
  books: shape({ profit: numberIn }),
  stock: shape({
    stockChange: numberIn,
    livestock: shape({ rows: allIn(shape({ key: textIn, label: textIn, count: numberIn })) }),
  }),
  capital: shape({ aia: numberIn }),
  to: dayIn,
  notes: maybe(listIn(textIn), []),
  partners: maybe(allIn(shape({ name: wordsIn, profit: numberIn })), []),
});

const notesIn: Reader<YearEndNotes> = shape({ summary: textIn, questions: maybe(listIn(textIn), []) });

/** What is asked, by action. */
export type YearEndActions = {
  get: { ask: AccountsYear; reply: Partial<YearEndRecord> };
  save: { ask: AccountsYear & { answers: YearEndAnswers }; reply: Partial<YearEndRecord> };
  notes: { ask: AccountsYear; reply: { notes?: YearEndNotes } };
  html: { ask: AccountsYear; reply: { html?: string } };
};

/** Why the service host couldn't be asked or told something, in words for the farmer. */
export class YearEndSay extends Error {
  constructor(
    message: string,
    /** packSending.ts finds out. */
    readonly mayHaveArrived: MayHaveArrived = false,
  ) {
    super(message);
  }
}

const NO_SIGNAL = 'Needs signal. Your answers are still on this screen.';
const failed = (status?: number) =>
  new YearEndSay('Something went wrong at our end. Try again in a minute.', mayHaveArrived({ status }));

/** The assistant takes its time over a year. */
const SECONDS = 120;

type Said = { ok?: boolean; say?: string };

async function call<A extends keyof YearEndActions>(action: A, fields: YearEndActions[A]['ask']) {
  type Reply = YearEndActions[A]['reply'] & Said;
  try {
    const reply = await ask<{ ask: object; reply: Reply }>('/api/yearend', { action, ...fields }, { seconds: SECONDS });
    if (reply.ok === false) throw new Refused(200, reply);
    return reply;
  } catch (error) {
    if (error instanceof Refused)
      throw error.reply.say ? new YearEndSay(String(error.reply.say)) : failed(error.status);
    if (error instanceof NoAnswer && error.status) throw failed(error.status);
    throw new YearEndSay(NO_SIGNAL, error instanceof NoAnswer && mayHaveArrived(error));
  }
}

/** What the phone can't do without. */
function needed<Part>(part: Part | undefined): Part {
  if (part === undefined) throw failed();
  return part;
}

const recordOf = ({ answers, pack, notes, hasPrevious = false }: Partial<YearEndRecord>): YearEndRecord => ({
  answers: needed(answersIn(answers)),
  pack: needed(packIn(pack)),
  notes: notesIn(notes),
  hasPrevious: !!hasPrevious,
});

export const NO_FARM = "Turn on cloud backup first (More → Your data). The pack is worked out from what's kept there.";

/** Has the pack worked out from the farm's records as they are now. */
export async function loadYearEnd(from: string, to: string) {
  const isOnFarm = await getFarmCode().catch(() => true); // that it can't be read doesn't say that there is none
  if (!isOnFarm) throw new YearEndSay(NO_FARM);
  const hasNewest = await sendNewest();
  return { ...(await readYearEnd(from, to)), hasNewest };
}

/** The pack as the service host has it. */
export const readYearEnd = async (from: string, to: string) => recordOf(await call('get', { from, to }));

/** Keeps the answers, and has the pack worked out with them. */
export const saveYearEnd = async (from: string, to: string, answers: YearEndAnswers) =>
  recordOf(await call('save', { from, to, answers }));

/** Has the assistant read the year. */
export const askTovo = async (from: string, to: string) => needed(notesIn((await call('notes', { from, to })).notes));

const pageIn: Reader<string> = (html) => (typeof html === 'string' && html ? html : undefined);

/** The whole pack as a page to print. */
export const packPage = async (from: string, to: string) => needed(pageIn((await call('html', { from, to })).html));

/** The years that a pack can be made for: the last full one first, and the one that runs last. */
export async function packYears() {
  const [current, ...earlier] = farmYears(new Date(), await getYearEnd());
  return [...earlier, current];
}
