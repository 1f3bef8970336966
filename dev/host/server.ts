import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { Refused } from '@/lib/link/failures';
import { memberOf } from './asker';
import { atDesk } from './deskPage';
import { readFile } from './files';
import { answer } from './handler';
import { hmrcPage } from './hmrc/signIn';
import type { Host } from './host';
import { atJobPage } from './jobPages';
import { ledgerPage } from './ledger/links';
import { signInPage } from './mailbox';
import { outboxPage } from './outbox';
import { withBarcodes } from './paths/receipt-scan';
import { faultAsked } from './paths/tovo';
import { makePdf } from './pdf';
import { timeOf } from './play';

/**
 * What may befall a request on its way: lost before or after the host acted on it, acted on twice, answered late, with an
 * error, with a page of another's as a hotel's Wi-Fi does, or never.
 */
export type Fault = 'lost' | 'reply lost' | 'twice' | 'error' | 'page' | 'never' | { until: Promise<unknown> };

export type Running = {
  url: string;
  /** Asked for each request with its path and action; by default nothing befalls them. */
  fault: (path: string, action: string) => Fault | undefined;
  stop: () => Promise<void>;
};

/** Serves the host over HTTP, to any page or phone that asks. */
export async function serveHost(host: Host, port = 0): Promise<Running> {
  const running: Running = { url: '', fault: () => undefined, stop: async () => {} };
  const server = createServer((request, response) => {
    respond(host, running, request, response).catch((error) => {
      if (error instanceof Refused) return send(response, error.status, error.reply);
      console.error(error);
      return send(response, 500, { error: 'The service host failed' });
    });
  });
  server.keepAliveTimeout = 0; // on a busy machine it would run out as the next request comes in, which then fails
  await new Promise<void>((listening) => server.listen(port, listening));
  running.url = `http://localhost:${(server.address() as AddressInfo).port}`;
  running.stop = () =>
    new Promise((stopped) => {
      server.close(() => stopped());
      server.closeAllConnections();
    });
  return running;
}

async function respond(host: Host, running: Running, request: IncomingMessage, response: ServerResponse) {
  if (request.url?.startsWith('/j/')) return sendJobPage(host, request, response);
  if (/^\/desk(\/new)?(\?|$)/.test(request.url ?? '')) return sendDesk(host, request, response);
  response.setHeader('access-control-allow-origin', '*');
  response.setHeader('access-control-allow-headers', 'content-type, authorization');
  response.setHeader('access-control-expose-headers', 'date');
  response.setHeader('date', new Date(timeOf(host)).toUTCString());
  if (request.method === 'OPTIONS') return void response.writeHead(204).end();
  const url = new URL(request.url ?? '/', 'http://localhost');
  const key = request.headers.authorization?.replace(/^Bearer /, '');
  if (request.method === 'GET' && url.pathname === '/outbox') return sendPage(response, 200, outboxPage(host));
  if (request.method === 'GET')
    return void (url.pathname.startsWith('/sign-in') ? sendSignIn : sendFile)(host, url, key, response);

  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  const sent = readBody(Buffer.concat(chunks).toString());
  if (!sent) return send(response, 400, { error: 'That was no JSON object' });
  if (url.pathname === '/api/pdf') {
    const pdf = await makePdf(String(sent.html));
    return void response.writeHead(200, { 'content-type': 'application/pdf' }).end(pdf);
  }
  const body = url.pathname === '/api/receipt-scan' ? await withBarcodes(sent) : sent;

  const page = { host: `http://${request.headers.host}`, origin: request.headers.origin };
  const fault =
    running.fault(url.pathname, String(body.action ?? '')) ??
    (url.pathname === '/api/tovo' ? faultAsked(body) : undefined);
  if (fault === 'never') return;
  if (fault === 'lost') return void response.destroy();
  if (fault === 'page') return void response.writeHead(200).end('<h1>Welcome to the Ridge Hotel</h1>');
  if (fault === 'error') return send(response, 500, { error: 'The service host failed' });
  if (fault === 'twice') answer(host, url.pathname, key, body, page);
  const { status, reply } = answer(host, url.pathname, key, body, page);
  if (fault === 'reply lost') return void response.destroy();
  if (typeof fault === 'object') await fault.until;
  await send(response, status, reply);
}

function readBody(text: string): Record<string, unknown> | undefined {
  try {
    const body = JSON.parse(text);
    return typeof body === 'object' && body ? body : undefined;
  } catch {
    return undefined;
  }
}

/** Long answers go packed, a farm's rows at a tenth of their size: every phone and browser unpacks them by itself. */
async function send(response: ServerResponse, status: number, reply: object) {
  const text = JSON.stringify(reply);
  response.setHeader('content-type', 'application/json');
  const isPacked = text.length > 1000 && /\bgzip\b/.test(String(response.req.headers['accept-encoding']));
  if (isPacked) response.setHeader('content-encoding', 'gzip');
  response.writeHead(status).end(isPacked ? await promisify(gzip)(text, { level: 1 }) : text);
}

const LONGEST_FORM = 20_000;

/** A contractor's page. Chat apps open its link too, so only what is posted counts as an answer. */
async function sendJobPage(host: Host, request: IncomingMessage, response: ServerResponse) {
  let sent = '';
  for await (const chunk of request) if ((sent += String(chunk)).length > LONGEST_FORM) return void request.destroy();
  const { pathname } = new URL(request.url!, 'http://localhost');
  const form = request.method === 'POST' ? new URLSearchParams(sent) : undefined;
  const { status, headers, content } = atJobPage(host, pathname, form);
  response.writeHead(status, headers).end(content);
}

/** The page by which a computer is signed in. */
function sendDesk(host: Host, { url, headers }: IncomingMessage, response: ServerResponse) {
  const { headers: sent, content } = atDesk(
    host,
    `http://${headers.host}`,
    headers.cookie,
    url!.startsWith('/desk/new'),
  );
  response.writeHead(200, sent).end(content);
}

const SIGN_INS: Record<string, typeof signInPage> = {
  '/sign-in/hmrc': hmrcPage,
  '/sign-in/xero': ledgerPage,
  '/sign-in/quickbooks': ledgerPage,
};

/** A sign-in, to HMRC, a ledger or a mailbox: a page to see, or the way back to the app. */
function sendSignIn(host: Host, url: URL, _: unknown, response: ServerResponse) {
  const { page, back } = (SIGN_INS[url.pathname] ?? signInPage)(host, url);
  if (back) return response.writeHead(302, { location: back }).end();
  sendPage(response, page ? 200 : 404, page);
}

const sendPage = (response: ServerResponse, status: number, page?: string) =>
  void response.writeHead(status, { 'content-type': 'text/html; charset=utf-8' }).end(page);

/** A stored picture or document. A browser that opens a link sends no key: the farm's code in it stands for one. */
function sendFile(host: Host, url: URL, key: string | undefined, response: ServerResponse) {
  const farm = url.searchParams.get('code') ?? '';
  if (key) memberOf(host, key, { joinCode: farm });
  const file = url.pathname === '/api/photo' && readFile(host, farm, url.searchParams.get('path') ?? '');
  if (!file) return send(response, 404, { error: 'No such file' });
  response.writeHead(200, { 'content-type': file.type }).end(file.content);
}
