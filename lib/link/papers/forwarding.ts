import { listOf } from '@/lib/base/json';
import { listIn, maybe, shape, textIn, timeIn, wordsIn, type Reader } from '@/lib/base/shape';
import type { Farm } from '@/lib/link/actions';
import { ask } from '@/lib/link/ask';
import { getFarmCode } from '@/lib/link/call';
import { Refused, understood } from '@/lib/link/failures';

export type ForwardingStatus = { notices: ForwardingNotice[]; duplicates: unknown[]; recent: RecentMail[] | null };

/** Gmail asks whether an account may forward its mail here; `link` is its page to say so. */
export type ForwardingNotice = { id: string; link: string; account?: string | null };

/** A mail to the farm's bills address, and what became of it. */
type RecentMail = { from: string; subject: string; receivedAt: string; outcome: string };

export type Forwarding = {
  ask: Farm & { action: 'forwarding'; sweep: true; done?: string; recent?: true };
  reply: { notices?: ForwardingNotice[]; duplicates?: unknown[]; recent?: RecentMail[] | null };
};

/** How the forwarding of bills stands; `done` names a notice that the farmer has dealt with. */
export async function mailStatus({
  done,
  recent,
}: { done?: string; recent?: boolean } = {}): Promise<ForwardingStatus> {
  const joinCode = await getFarmCode();
  if (!joinCode) return { notices: [], duplicates: [], recent: null };
  const body: Forwarding['ask'] = { action: 'forwarding', joinCode, sweep: true, done, recent: recent || undefined };
  const reply = await ask<Forwarding>('/api/inbound', body).catch((error) => {
    throw error instanceof Refused ? new Refused(error.status) : error; // its words are not for the farmer
  });
  const status = understood(readStatus(reply));
  return { ...status, notices: status.notices.flatMap(trusted) };
}

const readStatus: Reader<ForwardingStatus> = shape({
  notices: maybe(listIn(shape({ id: textIn, link: textIn }, { account: textIn })), []),
  duplicates: listOf,
  recent: maybe<RecentMail[] | null>(
    listIn(shape({ from: wordsIn, subject: wordsIn, receivedAt: timeIn, outcome: wordsIn })),
    null,
  ),
});

export const forwardingNotices = async (done?: string) => (await mailStatus({ done })).notices;
export const duplicateNotices = async (done?: string) => (await mailStatus({ done })).duplicates;

/** Where Gmail has forwarding confirmed. */
const CONFIRMATION_HOST = process.env.EXPO_PUBLIC_FORWARDING_HOST ?? 'mail-settings.google.com';

/** Notices come out of anyone's e-mails: only one that leads to the mail provider's own page is shown. */
function trusted(notice: ForwardingNotice): ForwardingNotice[] {
  try {
    const { protocol, host, href } = new URL(notice.link);
    return protocol === 'https:' && host === CONFIRMATION_HOST ? [{ ...notice, link: href }] : [];
  } catch {
    return [];
  }
}
