import { apiHeaders } from '@/lib/link/phone/deviceKey';
import { NotSent } from './failures';
import { post, type Limits } from './request';

/** All that the service host can be asked at. */
export type Path =
  | '/api/sync'
  | '/api/photo'
  | '/api/inbound'
  | '/api/transcribe'
  | '/api/receipt-scan'
  | '/api/invoice'
  | '/api/gov'
  | '/api/herd-import'
  | '/api/hmrc'
  | '/api/xero'
  | '/api/quickbooks'
  | '/api/desk'
  | '/api/yearend'
  | '/api/tovo';

/** What a request sends, and what is read of its reply. Who asks keeps these types, and the local service host uses them. */
export type Request = { ask: object; reply: object };

export type Options = Limits & {
  /** Goes without a key where none can be had: the service host then decides what it answers a phone it doesn't know. */
  keyless?: boolean;
};

/**
 * Asks the service host: `ask<Transcribe>('/api/transcribe', { … })`. It gives the reply, or fails in one of the three
 * ways in failures.ts. A request without a farm code is about the farm that this phone made or joined last.
 */
export async function ask<R extends Request>(
  path: Path,
  body: R['ask'],
  { keyless, ...limits }: Options = {},
): Promise<R['reply'] & { error?: string }> {
  const headers = await apiHeaders().catch((why) => {
    if (!keyless) throw new NotSent(why);
  });
  return post<R['reply']>(path, body, headers ?? undefined, limits);
}
