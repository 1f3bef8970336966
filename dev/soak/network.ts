import { answer } from '@/dev/host/handler';
import type { Host } from '@/dev/host/host';
import type { Fault, Running } from '@/dev/host/server';

export type Sent = { path: string; key: string | undefined; body: string };
export type Replied = { status: number; text: string };

/** Brings a request to the service host, with what befalls it on its way; gives nothing where no reply comes back. */
export type Network = (sent: Sent, fault: Fault | undefined) => Promise<Replied | undefined> | Replied | undefined;

/** No network at all: the host is asked in the same process. */
export const straightTo =
  (host: Host): Network =>
  ({ path, key, body }, fault) => {
    if (fault === 'lost' || fault === 'never') return undefined;
    if (fault === 'error') return { status: 500, text: '{"error":"The service host failed"}' };
    if (fault === 'twice') answer(host, path, key, JSON.parse(body));
    const { status, reply } = answer(host, path, key, JSON.parse(body));
    return fault === 'reply lost' ? undefined : { status, text: JSON.stringify(reply) };
  };

/** Over HTTP, to a running host that does the same to the requests. */
export const overHttp =
  (running: Running): Network =>
  async ({ path, key, body }, fault) => {
    running.fault = () => fault;
    const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) };
    const patience = fault === 'never' ? AbortSignal.timeout(20) : undefined;
    const reply = await fetch(running.url + path, { method: 'POST', headers, body, signal: patience }).catch(
      () => null,
    );
    return reply ? { status: reply.status, text: await reply.text() } : undefined;
  };
