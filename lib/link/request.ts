import { join, piece } from '@/lib/device/body';

/** What a lost signal, a dead connection and a time-out are called, whatever words the platform has for them. */
const NO_SIGNAL = 'Network request failed';

export type Limits = {
  /** How long to wait; else a minute, and a second more for every 20 KB sent. */
  seconds?: number;
  /** Ends the request from outside. */
  signal?: AbortSignal;
  /** Told how many bytes go out. */
  onSize?: (bytes: number) => void;
};

class NoSignal extends Error {
  constructor(readonly isTimeUp = false) {
    super(NO_SIGNAL);
  }
}

export const isNoSignal = (error: unknown) => error instanceof NoSignal;

/** Whether a request got no answer in all its time: the connection is there, and dead. */
export const isTimeUp = (error: unknown) => error instanceof NoSignal && error.isTimeUp;

export const secondsFor = (bytes: number) => 60 + bytes / 20_000;

const JSON_TYPE = { 'content-type': 'application/json' };

/** An address on the service host; in a browser the page's own server stands for it where none is set. */
export const hostUrl = (path: string) => `${process.env.EXPO_PUBLIC_SERVICE_HOST ?? ''}${path}`;

/**
 * Posts a JSON body and reads the reply as JSON, whatever its status. Every request has a time limit: a phone's own
 * fetch may wait for ever, and one dead connection would hold up all that comes after it.
 */
export async function post<Reply extends object>(
  path: string,
  body: object,
  headers: Record<string, string> = JSON_TYPE,
  { seconds, signal, onSize }: Limits = {},
): Promise<{ status: number; ok: boolean; reply: Reply & { error?: string } }> {
  const { body: sent, size } = 'data' in body ? await inSlices(body) : whole(body);
  onSize?.(size);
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
    if (signal?.aborted) throw new NoSignal();
    const response = await fetch(hostUrl(path), { method: 'POST', headers, body: sent, signal: ending.signal });
    status = response.status;
    answer = await Promise.race([response.text(), ended]);
  } catch {
    throw new NoSignal(isLate);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
  const ok = status >= 200 && status < 300;
  return { status, ok, reply: readReply(answer, status, ok) };
}

/** A refusal may come from a machine in between, in whatever form; an answer that doesn't read is no answer. */
function readReply(text: string, status: number, ok: boolean) {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    if (ok) throw new Error(`HTTP ${status}`);
    return {};
  }
}

/** The service host's own words for a refusal, or the bare status. */
export const refusal = (status: number, reply: { error?: string }) =>
  new Error(typeof reply.error === 'string' && reply.error ? reply.error : `HTTP ${status}`);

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
