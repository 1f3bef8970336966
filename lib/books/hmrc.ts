import { returned } from '@/lib/base/returned';
import { shape, textIn, yesNoIn, type Reader } from '@/lib/base/shape';
import { signIn } from '@/lib/device/links';
import { ask, type Request } from '@/lib/link/ask';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { syncNow } from '@/lib/link/sync/sync';
import { fraudInfo, type FraudInfo } from './fraud';
import { mayHaveArrived, type MayHaveArrived } from './mayHaveArrived';
import type { VatDraft } from './vat/returns';

/**
 * The one road to HMRC's Making Tax Digital, by way of the service host, which holds the farm's sign-in. vat/returns.ts
 * and incomeTax/itsa.ts have the operations for each tax.
 */

/** Why HMRC couldn't be asked or told something, in words for the farmer. */
export class HmrcSay extends Error {
  constructor(
    message: string,
    /** The service host's own code, "offline", or the HTTP status as "http_500". */
    readonly code: string,
    /**
     * What was sent may have arrived all the same, and the message then says too much. Whatever tells HMRC something goes
     * through `sendToHmrc` in sending.ts, which finds out.
     */
    readonly mayHaveArrived: MayHaveArrived = false,
    /** The figures as they stand now, with a VAT return that was refused. */
    readonly vat?: VatDraft,
  ) {
    super(message);
  }
}

/** What a reply may hold beside what was asked for. */
type Said = { ok?: boolean; error?: string; say?: string; vat?: VatDraft };

/** HMRC takes its time, and an answer given up too early leaves everyone guessing. */
const SECONDS = 120;

/** Sends one action. Each is about the farm that this phone made or joined last. */
export async function call<R extends Request>(fields: { action: string } & R['ask']): Promise<R['reply']> {
  const fraud = await fraudInfo().catch(() => undefined);
  let reply: R['reply'] & Said;
  try {
    const body: object & { fraud?: FraudInfo } = { ...fields, fraud };
    reply = await ask<{ ask: object; reply: R['reply'] & Said }>('/api/hmrc', body, { seconds: SECONDS });
  } catch (error) {
    if (error instanceof Refused) throw refusal(error.reply, error.status);
    if (error instanceof NoAnswer && error.status) throw failure(error.status);
    throw new HmrcSay('Needs signal. Nothing was sent.', 'offline', error instanceof NoAnswer && mayHaveArrived(error));
  }
  if (reply.ok === false) throw refusal(reply, 200);
  return reply;
}

/** The service host's own words are sure. A refusal without any may come from anywhere on the way. */
const refusal = ({ error, say, vat }: Said, status: number) =>
  say ? new HmrcSay(say, error || `http_${status}`, false, vat) : failure(status, error, vat);

const failure = (status: number, error?: string, vat?: VatDraft) =>
  new HmrcSay(
    'Something went wrong at our end. Nothing was sent to HMRC.',
    error || `http_${status}`,
    mayHaveArrived({ status }),
    vat,
  );

/** A part of a reply that the screens can't do without. */
export function needed<Part>(part: Part | null | undefined): Part {
  if (part == null) throw failure(200);
  return part;
}

/**
 * Brings the service host the latest records before it works out figures from them. Where that fails they can be had all
 * the same, but this phone's newest records may be missing from them: false then, for the screen to say so.
 */
export const sendNewest = () =>
  syncNow().then(
    () => true,
    () => false,
  );

/** How the farm's link to HMRC stands. */
export type HmrcStatus = {
  /** The service host holds a sign-in that works. */
  connected?: boolean;
  /** The VAT registration number, as the service host has it. */
  vrn?: string;
  /** HMRC's test service is in use. */
  sandbox?: boolean;
  /** The sign-in has run out. */
  needsReconnect?: boolean;
  /** Income Tax is offered. */
  itsa?: boolean;
};

/** What is asked of the sign-in, by action. `url` is HMRC's page, which ends at `returnUrl`. */
export type SignInActions = {
  status: { ask: object; reply: HmrcStatus };
  connect: { ask: object; reply: { url?: string; returnUrl?: string } };
  disconnect: { ask: object; reply: object };
};

const readStatus: Reader<HmrcStatus> = shape(
  {},
  { connected: yesNoIn, vrn: textIn, sandbox: yesNoIn, needsReconnect: yesNoIn, itsa: yesNoIn },
);

export const hmrcStatus = async () => needed(readStatus(await call<SignInActions['status']>({ action: 'status' })));
export const disconnectHmrc = () => call<SignInActions['disconnect']>({ action: 'disconnect' });

/** `error` is "cancelled" where the farmer closed the page, "expired" where it took too long, or anything else. */
export type HmrcConnectResult = { ok: true } | { ok: false; error: string };

/** Signs in on HMRC's own page. */
export async function connectHmrc(): Promise<HmrcConnectResult> {
  const { url, returnUrl } = await call<SignInActions['connect']>({ action: 'connect' });
  const end = await signIn(needed(url), needed(returnUrl));
  if (end === null) return { ok: false, error: 'cancelled' };
  try {
    return returned(end, 'ok') === '1' ? { ok: true } : { ok: false, error: returned(end, 'error') || 'failed' };
  } catch {
    return { ok: false, error: 'failed' };
  }
}
