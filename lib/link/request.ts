import { join, piece } from '@/lib/device/body';
import { isOffline } from '@/lib/device/network';
import { NoAnswer, NotSent, Refused } from './failures';

export type Limits = {
  /** How long to wait; else a minute, and a second more for every 20 KB sent. */
  seconds?: number;
  /** Ends the request from outside. */
  signal?: AbortSignal;
  /** Told how many bytes go out. */
  onSize?: (bytes: number) => void;
};

export const secondsFor = (bytes: number) => 60 + bytes / 20_000;

const JSON_TYPE = { 'content-type': 'application/json' };

/** An address on the service host; in a browser the page's own server stands for it where none is set. */
export const hostUrl = (path: string) => `${process.env.EXPO_PUBLIC_SERVICE_HOST ?? ''}${path}`;

/**
 * Posts a JSON body and reads the reply; a failure is one of the three in failures.ts. Every request has a time limit: a
 * phone's own fetch may wait for ever, and one dead connection would hold up all that comes after it.
 */
export async function post<Reply extends object>(
  path: string,
  body: object,
  headers: Record<string, string> = JSON_TYPE,
  { seconds, signal, onSize }: Limits = {},
): Promise<Reply & { error?: string }> {
  const { body: sent, size } = 'data' in body ? await inSlices(body) : whole(body);
  onSize?.(size);
  const wasOffline = await isOffline();
  if (signal?.aborted) throw new NotSent();
  const ending = new AbortController();
  const end = () => ending.abort();
  const ended = new Promise<never>((_, stop) => ending.signal.addEventListener('abort', stop));
  ended.catch(() => {});
  let isLate = false;
  const timeUp = () => {
    isLate = true;
    end();
  };
  const timer = setTimeout(timeUp, 1000 * (seconds ?? secondsFor(size)));
  signal?.addEventListener('abort', end);
  let status: number;
  let answer: string;
  try {
    const response = await fetch(hostUrl(path), { method: 'POST', headers, body: sent, signal: ending.signal });
    status = response.status;
    answer = await Promise.race([response.text(), ended]);
  } catch {
    // Tried all the same when offline: a computer without a network reaches a service host of its own. Only a phone that is
    // offline still can't have sent anything: a connection that came meanwhile may have taken it out.
    throw wasOffline && (await isOffline()) ? new NotSent() : new NoAnswer({ isLate });
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
  return readReply(status, answer);
}

/** A refusal may come from a machine in between, in whatever form, but for one that got no answer itself. */
function readReply<Reply extends object>(status: number, text: string): Reply & { error?: string } {
  const isTaken = status >= 200 && status < 300;
  let reply;
  try {
    reply = JSON.parse(text) ?? {};
  } catch {
    if (isTaken || status === 502 || status === 504) throw new NoAnswer({ status });
  }
  if (!isTaken) throw new Refused(status, reply);
  return reply;
}

/** Lets the screen draw and answer between two pieces of long work. */
export const breath = () => new Promise<void>((next) => setTimeout(next, 0));

const whole = (body: object) => {
  const text = JSON.stringify(body);
  return { body: text, size: text.length };
};

/** The body as JSON, a farm's rows a thousand at a time. */
async function inSlices(body: object) {
  const { data, ...rest } = body as { data: Record<string, unknown[]> };
  const pieces = [piece(`${JSON.stringify(rest).slice(0, -1)},"data":{`)];
  let comma = '';
  for (const [table, rows] of Object.entries(data)) {
    pieces.push(piece(`${comma}${JSON.stringify(table)}:[`));
    for (let i = 0; i < rows.length; i += 1000) {
      pieces.push(piece((i ? ',' : '') + JSON.stringify(rows.slice(i, i + 1000)).slice(1, -1)));
      await breath();
    }
    pieces.push(piece(']'));
    comma = ',';
  }
  return join([...pieces, piece('}}')]);
}
