// npm start: the app in a browser, with a local service host and a farm full of animals.
// npm start -- --cattle 1500: a big farm.
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';
import { installPackages, root, takePort, tool } from './tasks.mjs';

const { values } = parseArgs({ options: { cattle: { type: 'string', default: '60' } }, strict: false });
const cattle = parseInt(values.cattle, 10);
if (!(cattle >= 1 && cattle <= 10_000)) {
  console.error('The farm can have 1 to 10000 cattle: npm start -- --cattle 1500');
  process.exit(1);
}
installPackages();

const hostPort = await takePort(8300);
// To a browser each port is another phone, and a phone keeps its farm. So a farm of another size has a port of its own.
const appPort = await takePort(cattle === 60 ? 8081 : 20_000 + cattle);
const address = `http://localhost:${appPort}`;

const host = spawn(process.execPath, ['dev/run.mjs', 'dev/host/main.ts', '--port', hostPort, '--cattle', cattle], {
  cwd: root,
  stdio: 'inherit',
});
const app = spawn(tool('expo'), ['start', '--port', appPort], {
  cwd: root,
  stdio: ['ignore', 'pipe', 'inherit'],
  env: { ...process.env, EXPO_PUBLIC_SERVICE_HOST: `http://localhost:${hostPort}`, EXPO_NO_DEPENDENCY_VALIDATION: '1' },
});

const stop = () => {
  host.kill();
  app.kill();
};
process.on('SIGINT', stop);
process.on('SIGTERM', stop);
for (const child of [host, app])
  child.on('exit', (code) => {
    stop();
    process.exit(code ?? 0);
  });

// Of what the bundler says only errors are told: the page's own words stand in the browser's console too.
let isError = false;
createInterface({ input: app.stdout }).on('line', (line) => {
  const [kind] = /\b(INFO|LOG|WARN|ERROR|Bundled|Bundling)\b/.exec(line) ?? [];
  if (kind) isError = kind === 'ERROR';
  if (isError) console.log(line);
});

console.log('Preparing the app, which takes a minute the first time …');
await bundle();
console.log(`\nThe app is ready, until you press Ctrl+C:\n${address}`);
openBrowser();

/** Has the app bundled before anyone opens it, by asking for what its page would ask for. */
async function bundle() {
  const get = (path) => fetch(address + path).then((reply) => reply.text());
  let page;
  while (!page) {
    await new Promise((next) => setTimeout(next, 200));
    page = await get('/').catch(() => '');
  }
  const [, script = ''] = /<script src="([^"]+)"/.exec(page) ?? [];
  await get(script.replaceAll('&amp;', '&')).catch(() => {}); // the page then says what is wrong
}

/** Opens the app where there is a desktop to open it on. */
function openBrowser() {
  const { platform, env } = process;
  const hasDesktop = platform === 'darwin' || platform === 'win32' || env.DISPLAY || env.WAYLAND_DISPLAY;
  if (!hasDesktop || env.BROWSER === 'none') return;
  const opener = { darwin: 'open', win32: 'explorer' }[platform] ?? 'xdg-open';
  spawn(opener, [address], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref();
}
