import { execFile } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { chromium, type Page } from 'playwright-core';
import { preview } from 'vite';
import { openHost } from '@/dev/host/host';
import { serveHost } from '@/dev/host/server';
import { tell } from './measure';

const APP = resolve('dist/bench/app');
const WEB = resolve('dist/bench/web');
const SOURCES = ['assets', 'dev', 'lib', 'routes', 'ui'];
const SETTINGS = ['app.json', 'index.ts', 'package.json', 'tsconfig.json'];

const METRO = `const { join } = require('node:path');
const config = require('../../../metro.config.js');
module.exports = { ...config, projectRoot: __dirname, watchFolders: [__dirname, join(__dirname, '../../../node_modules')] };
`;

/** Bundles the app as it is shipped, with the screens of `dev/bench/screens` as further tabs. */
async function build() {
  tell('bundling the app');
  rmSync(APP, { recursive: true, force: true });
  mkdirSync(APP, { recursive: true });
  for (const name of [...SOURCES, ...SETTINGS])
    cpSync(resolve(name), join(APP, name), { recursive: true, filter: (path) => !/\.test\.tsx?$/.test(path) });
  cpSync(resolve('dev/bench/screens'), join(APP, 'routes/(tabs)'), { recursive: true });
  writeFileSync(join(APP, 'metro.config.js'), METRO);
  await promisify(execFile)(resolve('node_modules/.bin/expo'), ['export', '--platform', 'web', '--output-dir', WEB], {
    cwd: APP,
    env: { ...process.env, CI: '1' },
    shell: process.platform === 'win32',
  });
}

let built: Promise<void> | undefined;

/** A phone in Chromium with that bundle on it. */
export async function benchPhone(serviceHost: string) {
  await (built ??= build());
  const server = await preview({
    configFile: false,
    logLevel: 'silent',
    build: { outDir: WEB },
    preview: { port: 0, proxy: { '/api': serviceHost } },
  });
  const home = mkdtempSync(join(tmpdir(), 'tavrel-')); // without one the browser keeps its files in memory, many times slower
  const phone = await chromium.launchPersistentContext(home, {
    executablePath: process.env.CHROMIUM,
    baseURL: server.resolvedUrls!.local[0],
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
  });
  return {
    phone,
    stop: async () => {
      await phone.close();
      rmSync(home, { recursive: true, force: true });
      await server.close();
    },
  };
}

/** The same with the biggest farm on it, and a service host of its own; `page` is its open page. */
export async function filledPhone() {
  const host = openHost();
  const served = await serveHost(host);
  const { phone, stop } = await benchPhone(served.url);
  tell('putting the biggest farm on the phone');
  const page = await phone.newPage();
  await page.goto('/fill');
  await page.getByText('Skip for now').click();
  await page.getByText('The farm is there').waitFor({ timeout: 120_000 });
  return {
    host,
    served,
    phone,
    page,
    stop: async () => {
      await stop();
      await served.stop();
    },
  };
}

/** Sends the phone's farm to its service host for the first time. */
export async function backUp(page: Page) {
  await page.goto('/your-data');
  await page.getByText('Turn on cloud backup').click();
  await page.getByText(/^LAST SYNC/).waitFor({ timeout: 120_000 });
}
