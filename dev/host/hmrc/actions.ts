import type { VatDraft } from '@/lib/books/vat/returns';
import type { Request } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import type { BusinessSnapshot } from '@/lib/store/money/business';
import { farmOf } from '../asker';
import type { Answer, Host } from '../host';

/** A refusal that is kept, with all that the request changed; after a `Refused` nothing is. */
type Sorry = { ok: false; error: string; say: string; vat?: VatDraft };

/** How HMRC's test service answers each action. */
export type Acts<Actions extends Record<keyof Actions, Request>> = {
  [A in keyof Actions]: Answer<{ ask: Actions[A]['ask']; reply: Actions[A]['reply'] | Sorry }>;
};

/** A refusal in words for the farmer. */
export const refuse = (error: string, say: string, status = 400) => new Refused(status, { error, say });

/** The business's settings, as its phones sent them. */
export const businessOf = (host: Host, farm: string) => blockOf(host, farm).fields ?? {};

/** The day on which one of them was last changed; '' where nobody said. */
export const changedOn = (host: Host, farm: string, setting: keyof BusinessSnapshot['fields']) =>
  blockOf(host, farm).changedAt?.[setting]?.slice(0, 10) ?? '';

const blockOf = (host: Host, farm: string) =>
  JSON.parse(farmOf(host, farm).business ?? '{}') as Partial<BusinessSnapshot>;
