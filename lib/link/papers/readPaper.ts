import type { NoPhoto } from '@/lib/device/photos';
import { ask } from '@/lib/link/ask';
import { NoAnswer, Refused } from '@/lib/link/failures';
import type {
  BillReading,
  EarTagsReading,
  LabelReading,
  MedicineInfo,
  MoneyInReading,
  PassportsReading,
  ReceiptReading,
} from './readings';

/** What the service host answers, by what it is asked to look for. */
export type Replies = {
  passports: { passports?: PassportsReading };
  eartags: { eartags?: EarTagsReading };
  /** A medicine's label, and the product's official data for the species that is asked for. */
  bottle: { label?: LabelReading; info?: MedicineInfo };
  receipt: { receipt?: ReceiptReading };
  bill: { bill?: BillReading };
  /** Any money paper: `kind` says what it is. */
  auto: { kind?: string; receipt?: ReceiptReading; bill?: BillReading; moneyIn?: MoneyInReading };
};
export type Mode = keyof Replies;

/** A receipt is asked for by no mode at all. */
export type ReadPaper<M extends Mode = Mode> = {
  ask: {
    imageBase64: string;
    mediaType: 'image/jpeg' | 'application/pdf';
    mode?: Exclude<M, 'receipt'>;
    species?: string;
  };
  reply: Replies[M];
};

type Paper = Pick<ReadPaper['ask'], 'imageBase64' | 'species'> & Partial<Pick<ReadPaper['ask'], 'mediaType'>>;

/** The most characters of base64 that are sent: a file of 3 MB. */
export const MAX_UPLOAD = 4_000_000;

/** How large a file of so many characters is. */
export const mb = (length: number) => `${((length * 0.75) / 1_000_000).toFixed(1)}MB`;

/** Why a paper wasn't read. Each form has its own words for it, since what else there is to do differs. */
export type Unread = {
  why:
    | 'too big'
    | 'too big for the host'
    /** The service host had all the time it may take. */
    | 'late'
    | 'no signal'
    /** It answered, and without a reading. */
    | 'unread';
  /** The service host's own words. */
  said?: string;
  status?: number;
};

export type Read<M extends Mode> =
  { reply: Replies[M] & { error?: string }; unread?: undefined } | { reply?: undefined; unread: Unread };

/** Why there is no reading, also where the service host answered without one. */
export const unreadOf = ({ reply, unread }: { reply?: { error?: string }; unread?: Unread }): Unread =>
  unread ?? { why: 'unread', said: reply?.error };

/** Has a photo or PDF read; it waits so many `seconds` for the answer. */
export async function readPaper<M extends Mode>(
  mode: M,
  { imageBase64, mediaType = 'image/jpeg', species }: Paper,
  { seconds = 100, signal }: { seconds?: number; signal?: AbortSignal } = {},
): Promise<Read<M>> {
  if (imageBase64.length > MAX_UPLOAD) return { unread: { why: 'too big' } };
  const body = {
    imageBase64,
    mediaType,
    ...(mode !== 'receipt' && { mode: mode as Exclude<M, 'receipt'> }),
    ...(species && { species }),
  };
  try {
    return { reply: await ask<ReadPaper<M>>('/api/receipt-scan', body, { seconds, signal }) };
  } catch (error) {
    return { unread: whyNot(error) };
  }
}

function whyNot(error: unknown): Unread {
  if (error instanceof NoAnswer && error.isLate) return { why: 'late' };
  const isAnswered = error instanceof Refused || (error instanceof NoAnswer && error.status !== undefined);
  if (!isAnswered) return { why: 'no signal' };
  const { status } = error;
  const said = error instanceof Refused ? error.reply.error : undefined;
  return {
    why: status === 413 ? 'too big for the host' : 'unread',
    status,
    said: typeof said === 'string' && said ? said : undefined,
  };
}

/** What the farmer is told when there is no photo to read; null when they thought better of it. */
export const NO_PHOTO = {
  cancelled: null,
  refused: { error: "The camera is switched off for Tavrel. Turn it on in your phone's settings." },
  failed: { error: "Couldn't get that photo off the camera. Try once more." },
} satisfies Record<NoPhoto, { error: string } | null>;
