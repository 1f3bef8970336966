import { existsSync, mkdirSync, readFileSync, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, resolve } from 'node:path';
import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest';
import { startChromium } from '@/dev/chromium';
import { openHost, type Host } from '@/dev/host/host';
import { serveHost, type Running } from '@/dev/host/server';
import { findChromium } from '@/dev/tasks.mjs';

// Walks through the built app (`npm run build web`) in Chromium. A walk's file begins with `const app = browserApp()`.

const BUILD = resolve(process.env.TAVREL_WEB ?? 'dist/web');
const PICTURES = resolve('dist/walks');

type Opening = {
  /** Leaves the form that a new phone begins with. */
  firstStart?: boolean;
  /** More of Playwright's own settings. */
  context?: BrowserContextOptions;
};

/** Serves the built app and starts a browser for the walks of one file; `args` are more of Chromium's own. */
export function browserApp({ args }: { args?: () => Promise<string[]> } = {}) {
  let server: Server;
  let browser: Browser;
  let errors: string[] = [];
  const app = {
    /** Where the app's calls go: the address of a local service host. Without one there is no signal. */
    host: undefined as string | undefined,

    /** Errors that walks bring about on purpose. Any other error in the page fails its walk. */
    expected: [] as RegExp[],

    /** A phone with nothing on it, open at that address. */
    async open(path = '/', { firstStart = false, context }: Opening = {}): Promise<Page> {
      const phone = await browser.newContext({
        baseURL: `http://localhost:${(server.address() as AddressInfo).port}`,
        viewport: { width: 390, height: 844 },
        deviceScaleFactor: 2,
        hasTouch: true,
        isMobile: true,
        locale: 'en-GB',
        permissions: ['notifications'],
        ...context,
      });
      await phone.addInitScript(holdTheRest);
      const page = await phone.newPage();
      page.setDefaultTimeout(60_000);
      page.on('pageerror', (error) => errors.push(String(error.stack || error)));
      await page.goto(path);
      if (!firstStart) {
        const skip = page.getByText('Skip for now');
        await skip.click();
        await skip.waitFor({ state: 'hidden' }); // stored by then
      }
      return page;
    },
  };

  beforeAll(async () => {
    if (!existsSync(join(BUILD, 'index.html'))) throw new Error('Build the app first: npm run build web');
    server = createServer((request, reply) => void serve(request, reply, app.host)).listen(0);
    browser = await startChromium(findChromium(), await args?.());
  });
  afterEach(async ({ task }) => {
    if (task.result?.state === 'fail') await keepWhatStood(browser, task.name);
    await Promise.all(browser.contexts().map((phone) => phone.close()));
    const unexpected = errors.filter((error) => !app.expected.some((pattern) => pattern.test(error)));
    errors = [];
    expect(unexpected).toEqual([]);
  });
  afterAll(async () => {
    await browser?.close();
    server?.close();
  });
  return app;
}

/** The same with a service host, a new one for each walk. */
export function appWithHost(options?: Parameters<typeof openHost>[1], browser?: Parameters<typeof browserApp>[0]) {
  const app = Object.assign(browserApp(browser), { service: {} as Host, running: {} as Running });
  beforeEach(async () => {
    app.service = openHost(':memory:', options);
    app.running = await serveHost(app.service);
    app.host = app.running.url;
  });
  afterEach(() => app.running.stop());
  return app;
}

/** A phone at the Livestock tab, on which the host's made-up farm has arrived. */
export async function phoneWithFarm(app: ReturnType<typeof appWithHost>) {
  const page = await app.open('/livestock');
  await page.getByText(/^[1-9]\d{2,} sheep$/).waitFor();
  return page;
}

/** A phone that has all of its farm's records: before that, the assistant answers nothing. */
export async function settledPhone(app: ReturnType<typeof appWithHost>) {
  const page = await app.open('/livestock');
  await shown(page, /^[1-9]\d* (cattle|cows)/);
  await page.goto('/your-data');
  await press(page, 'Sync now');
  await shownExactly(page, 'Done.');
  return page;
}

/** The code of the first phone's farm. */
export const farmCode = ({ service }: ReturnType<typeof appWithHost>) =>
  (service.db.prepare('SELECT code FROM farms').get() as { code: string }).code;

/** Another phone of the first one's farm, with all that has reached the service host. */
export async function partnerPhone(app: ReturnType<typeof appWithHost>) {
  const code = farmCode(app);
  app.service.testHerd = undefined;
  const partner = await app.open('/your-data');
  await partner.getByLabel('Farm code').fill(code);
  for (const button of ['Join farm', 'Sync now']) {
    await press(partner, button);
    await partner.getByText('Done.', { exact: true }).waitFor();
  }
  return partner;
}

/** Opens a screen without loading the page anew, as a notice does that leads to it. */
export const open = (page: Page, screen: string) =>
  page.evaluate(`tavrelNotices.press({ data: { screen: '${screen}' } })`);

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).click();
export const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
export const goBack = (page: Page) => page.getByLabel('Go back').filter({ visible: true }).click();

/** Opens the form that records an animal's birth, death or movement, as the farmer does. */
export async function recordOf(page: Page, what: RegExp) {
  await press(page, 'Record');
  await press(page, /^Birth \/ Death/);
  await press(page, what);
}

/** From a movement's second question to that for the tags of the cattle that come on. */
export async function comingFrom(page: Page, place: string) {
  await press(page, 'Onto the holding');
  await press(page, 'Next');
  await page.getByLabel('Where from').fill(place);
  await press(page, 'Next');
}

/** Waits for a text on the screen in front. */
export const shown = (page: Page, text: string | RegExp, exact = false) =>
  page.getByText(text, { exact }).filter({ visible: true }).first().waitFor();
/** The same for a text that stands alone, letter by letter. */
export const shownExactly = (page: Page, text: string | RegExp) => shown(page, text, true);

/** Scrolls the list in the middle of the screen, at once: a wheel's turns are still coming in when a busy page is pressed. */
export const scrollList = (page: Page, by: number) =>
  page.evaluate((by) => {
    const scrolls = (at: Element) =>
      at.scrollHeight > at.clientHeight && /auto|scroll/.test(getComputedStyle(at).overflowY);
    let at = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    while (at && !scrolls(at)) at = at.parentElement;
    at?.scrollBy(0, by);
  }, by);

/**
 * Each page that loads would fetch all other screens too, once it stands: as much work again, for walks that mostly don't
 * need them. The letters of the ear tags come first (see index.ts), so they wait here until the walk asks.
 */
function holdTheRest() {
  const { load } = FontFace.prototype;
  const asked = new Promise((ask) => addEventListener('all screens', ask, { once: true }));
  FontFace.prototype.load = async function () {
    await asked;
    return load.call(this);
  };
}

/** A phone has all screens from the start; a browser fetches them while there is signal. */
export const allScreensHere = (page: Page) =>
  page.waitForFunction(() => {
    dispatchEvent(new Event('all screens'));
    return performance.getEntriesByName('all here').length > 0;
  });

/** Keeps a picture of the page in dist/walks, to look at. */
export async function picture(page: Page, name: string) {
  mkdirSync(PICTURES, { recursive: true });
  await page.screenshot({ path: join(PICTURES, `${name}.png`) });
}

/** What a failed walk's phones showed at its end: as a picture, and in words for whoever has the output alone. */
async function keepWhatStood(browser: Browser, walk: string) {
  for (const [at, page] of browser
    .contexts()
    .flatMap((phone) => phone.pages())
    .entries()) {
    await picture(page, `failed - ${walk.replace(/[^\w ]/g, '')} - ${at + 1}`).catch(() => {});
    const words = await page.evaluate(() => document.body.innerText).catch(String);
    console.error(`Phone ${at + 1} stood at ${page.url()} and showed:\n${words.slice(0, 3000)}`);
  }
}

/** Takes the page's signal away, once all screens are there, or gives it back. */
export async function cutSignal(page: Page, cut = true) {
  if (cut) await allScreensHere(page);
  await page.context().setOffline(cut);
}

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
};

/** The built files; calls go on to the service host, and any other address is a screen of the app. */
async function serve(request: IncomingMessage, reply: ServerResponse, host?: string) {
  const { pathname } = new URL(request.url ?? '/', 'http://localhost');
  if (/^\/(api|j)\//.test(pathname)) return host ? passOn(request, reply, host) : void request.socket.destroy();
  const asked = join(BUILD, decodeURIComponent(pathname));
  const file = existsSync(asked) && statSync(asked).isFile() ? asked : join(BUILD, 'index.html');
  reply.setHeader('content-type', TYPES[extname(file)] ?? 'application/octet-stream');
  // Their names change with what is in them: a page that is loaded again needn't fetch and compile them anew.
  if (file === asked && /^\/(_expo|assets)\//.test(pathname))
    reply.setHeader('cache-control', 'max-age=31536000, immutable');
  reply.end(readFileSync(file));
}

async function passOn(request: IncomingMessage, reply: ServerResponse, host: string) {
  try {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk as Buffer);
    const { method, headers } = request;
    const answer = await fetch(`${host}${request.url}`, {
      method,
      headers: {
        'content-type': headers['content-type'] ?? '',
        authorization: headers.authorization ?? '',
        origin: headers.origin ?? '',
      },
      body: method === 'POST' ? Buffer.concat(chunks) : undefined,
    });
    reply.writeHead(answer.status, { 'content-type': answer.headers.get('content-type') ?? '' });
    reply.end(Buffer.from(await answer.arrayBuffer()));
  } catch {
    request.socket.destroy(); // the host lost the reply
  }
}
