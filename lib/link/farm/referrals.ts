import { todayIso } from '@/lib/base/days';
import { allIn, numberIn, shape, textIn, yesNoIn, type Reader } from '@/lib/base/shape';
import { choose, tell } from '@/lib/device/dialogs';
import type { Farm } from '@/lib/link/actions';
import { call } from '@/lib/link/call';
import { isUnknownFarm, NotSent, understood } from '@/lib/link/failures';
import { writeFor } from '@/lib/link/writeFor';
import { write } from '@/lib/store/db';
import { meta, setMeta } from '@/lib/store/meta';
import { keptFor, noteClosed } from './closedFarm';

declare module '@/lib/link/actions' {
  interface SyncActions {
    referrals: { ask: Farm; reply: ReferralStatus };
    refClaim: { ask: Farm & { code: string }; reply: ReferralStatus };
  }
}

export type Referrer = { code?: string; name?: string };

/** How the farm stands with the farms that it told of the app. Sums are in pence, or the currency's own smallest coin. */
export type ReferralStatus = {
  code: string;
  link: string;
  tier: string;
  /** The farm's share of what the others pay, as a fraction. */
  rate: number;
  paying: number;
  /** How many paying farms make the next tier. */
  affiliateAfter: number;
  disabled: boolean;
  /** One a currency, the main one first. */
  totals: { currency?: string; earned: number; paid: number; owed: number; ready?: number; payable: boolean }[];
  payoutMin?: number;
  quarterMin?: number;
  /** How long a farm's payment can still be reclaimed. */
  holdDays?: number;
  farms: { joinedAt: string; paying: boolean; earned: number }[];
  referredBy?: { name: string } | null;
  /** The farm can still say who told it. */
  canClaim: boolean;
};

const readStatus: Reader<ReferralStatus> = shape(
  {
    code: textIn,
    link: textIn,
    tier: textIn,
    rate: numberIn,
    paying: numberIn,
    affiliateAfter: numberIn,
    disabled: yesNoIn,
    totals: allIn(
      shape(
        { earned: numberIn, paid: numberIn, owed: numberIn, payable: yesNoIn },
        { currency: textIn, ready: numberIn },
      ),
    ),
    farms: allIn(shape({ joinedAt: textIn, paying: yesNoIn, earned: numberIn })),
    canClaim: yesNoIn,
  },
  { payoutMin: numberIn, quarterMin: numberIn, holdDays: numberIn, referredBy: shape({ name: textIn }) },
);

const tidy = (code: string) => code.trim().toUpperCase();

/** Keeps a referral code until the farm is backed up, and goes up with that. */
export const setPendingReferral = (code: string) => setMeta('pendingRef', tidy(code));
export const getPendingReferral = async () => (await meta('pendingRef')) || null;

/** Records whose code brought this farm here. */
export async function claimReferral(code: string): Promise<ReferralStatus> {
  const joinCode = await keptFor();
  if (!joinCode) throw new NotSent(new Error('Back up the farm first'));
  return keep(joinCode, await call({ action: 'refClaim', joinCode, code: tidy(code) }));
}

export async function getReferrals(): Promise<ReferralStatus | null> {
  const joinCode = await keptFor();
  if (!joinCode) return null;
  try {
    return await keep(joinCode, await call({ action: 'referrals', joinCode }));
  } catch (error) {
    if (isUnknownFarm(error)) await noteClosed(joinCode);
    throw error;
  }
}

/** What the service host said last, for when there is no signal. */
export const cachedReferrals = async () => readStatus(await meta('referrals')) ?? null;

async function keep(joinCode: string, reply: unknown) {
  const status = understood(readStatus(reply));
  await writeFor(joinCode, (db) => setMeta('referrals', status, db));
  return status;
}

/** True once on this phone, whichever moment comes first: then the farmer may be asked to refer another farm. */
export async function referralMomentOnce(moment: string): Promise<boolean> {
  if (!(await keptFor())) return false;
  return write(async (db) => {
    if (await meta('referralAsked', db)) return false;
    await setMeta('referralAsked', `${moment} ${todayIso()}`, db);
    return true;
  });
}

/** Asks a new farm whether the farm that the service host suggests told them of the app. */
export async function askWhoToldYou({ code, name }: Referrer) {
  if (!code) return;
  const answer = await choose(
    `Did ${name || 'someone you know'} tell you about Tavrel?`,
    'Say yes and we put them down as the farm that told you, and they get a thank-you.',
    [{ label: 'No', style: 'cancel' }, 'Yes'],
  );
  if (answer === 'No') return;
  try {
    await claimReferral(code);
  } catch {
    return tell("Couldn't add that just now", 'Put their code in under More › Refer a farm when you have signal.');
  }
  await tell('Done', "They're down as the farm that told you, and they get their thank-you.");
}
