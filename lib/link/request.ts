import { isOffline } from '@/lib/device/network';
import { noteHostTime } from '@/lib/store/hostClock';
import { NoAnswer, NotSent, Refused } from './failures';
import { readBody, writeBody } from './slices';

export type Limits = {
  /** How long to wait until the answer begins: by default a minute, and `secondsToSend` what is large. */
  seconds?: number | ((size: number) => number);
  /** Ends the request from outside. */
  signal?: AbortSignal;
};

/** The seconds that a weak signal takes to send so many bytes. */
export const secondsToSend = (size: number) => size / 20_000;

/** How long an answer that has begun may be silent: on a weak signal a farm's records take many minutes. */
const SILENCE = 60;

const JSON_TYPE = { 'content-type': 'application/json' };

/** An address on the service host; in a browser the page's own server stands for it where none is set. */
export const hostUrl = (path: string) => `${process.env.EXPO_PUBLIC_SERVICE_HOST ?? ''}${path}`;

/** Where the service host shows a picture or document that it keeps for a farm. */
export const storedFile = (path: string, farmCode: string) =>
  hostUrl(`/api/photo?path=${encodeURIComponent(path)}&code=${encodeURIComponent(farmCode)}`);

/**
 * Posts a JSON body and reads the reply; a failure is one of the three in failures.ts. Every request has a time limit: a
 * phone's own fetch may wait for ever, and one dead connection would hold up all that comes after it.
 */
export async function post<Reply extends object>(
  path: string,
  body: object,
  headers: Record<string, string> = JSON_TYPE,
  { seconds = (size) => 60 + secondsToSend(size), signal }: Limits = {},
): Promise<Reply & { error?: string }> {
  const { body: sent, size } = await writeBody(body);
  const wasOffline = await isOffline();
  if (signal?.aborted) throw new NotSent();
  const ending = new AbortController();
  const end = () => ending.abort();
  const ended = new Promise<never>((_, stop) => ending.signal.addEventListener('abort', stop));
  ended.catch(() => {});
  let isLate = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = (most: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      isLate = true;
      end();
    }, 1000 * most);
  };
  wait(typeof seconds === 'number' ? seconds : seconds(size));
  signal?.addEventListener('abort', end);
  let status: number;
  let date: string | null;
  let answeredAt: number;
  let reply: (Reply & { error?: string }) | null | undefined;
  try {
    const response = await fetch(hostUrl(path), { method: 'POST', headers, body: sent, signal: ending.signal });
    status = response.status;
    date = response.headers.get('date');
    answeredAt = Date.now();
    reply = await Promise.race([readBody<Reply & { error?: string }>(response.body, () => wait(SILENCE)), ended]);
  } catch {
    // Tried all the same when offline: a computer without a network reaches a service host of its own. Only a phone that is
    // offline still can't have sent anything: a connection that came meanwhile may have taken it out.
    throw wasOffline && (await isOffline()) ? new NotSent() : new NoAnswer({ isLate });
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
  const isTaken = status >= 200 && status < 300;
  // A refusal may come from a machine in between, in whatever form, but for one that got no answer itself.
  if (reply === undefined && (isTaken || status === 502 || status === 504)) throw new NoAnswer({ status });
  if (!isTaken) throw new Refused(status, { ...reply });
  noteHostTime(date, answeredAt); // only now is it known that no machine in between has answered
  return reply ?? ({} as Reply);
}
