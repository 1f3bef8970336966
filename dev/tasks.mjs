// What the project's commands share. Plain Node, since they run before anything is installed.
import { spawn, spawnSync } from 'node:child_process';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { existsSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, join } from 'node:path';

export const root = join(import.meta.dirname, '..');
const changed = (path) => (existsSync(join(root, path)) ? statSync(join(root, path)).mtimeMs : 0);

/** Installs the packages where the lock file is newer than what is installed. */
export function installPackages() {
  if (changed('node_modules/.package-lock.json') >= changed('package-lock.json')) return;
  console.log('Installing packages …');
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}

const onPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find((file) => existsSync(file));

/** Where Chromium is, if there is one. */
export const chromiumHere = () =>
  process.env.CHROMIUM || ['chromium', 'chromium-browser', 'google-chrome'].map(onPath).find(Boolean);

/** The same; installs it on Debian as root, and elsewhere says what to do. */
export function findChromium() {
  if (!chromiumHere() && process.getuid?.() === 0 && onPath('apt-get')) {
    console.log('Installing Chromium …');
    spawnSync('sh', ['-c', 'apt-get update -qq && apt-get install -y -qq chromium'], {
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  }
  const found = chromiumHere();
  if (found) return found;
  console.error('The browser tests need Chromium: install it, or set CHROMIUM to its path.');
  process.exit(1);
}

/**
 * The first free port from the usual one on, so that several copies can run side by side. Who is to listen there may take
 * seconds to begin, and another copy would find the port free until then. So the UDP port of the same number, which nobody
 * needs, is taken at once, and held as long as this process runs.
 */
export async function takePort(port) {
  const sign = createSocket('udp4').unref();
  const probe = createServer();
  try {
    sign.bind({ port, address: '127.0.0.1', exclusive: true });
    await once(sign, 'listening');
    probe.listen(port);
    await once(probe, 'listening');
    return port;
  } catch (error) {
    if (!['EADDRINUSE', 'EACCES'].includes(error.code)) throw error; // Windows keeps some ports to itself
    sign.close();
    return takePort(port + 1);
  } finally {
    probe.close();
  }
}

/** Runs a command and resolves with what it printed, its exit code and its seconds. */
export function run(command, args, env = {}) {
  const start = Date.now();
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, FORCE_COLOR: process.env.CI ? '0' : '1', ...env },
    });
    let output = '';
    child.stdout.on('data', (text) => (output += text));
    child.stderr.on('data', (text) => (output += text));
    child.on('error', (error) => resolve({ code: 1, output: String(error), seconds: 0 }));
    child.on('close', (code) => resolve({ code: code ?? 1, output, seconds: Math.round((Date.now() - start) / 1000) }));
  });
}

/** A package's own command. */
export const tool = (name) => join(root, 'node_modules/.bin', name);

/** Runs named steps side by side, prints each as it ends (its output only where it failed or `loud`), and says if all passed. */
export async function together(steps) {
  const passed = await Promise.all(
    steps.map(async ({ name, command, args = [], env, loud }) => {
      const { code, output, seconds } = await run(command, args, env);
      if (code !== 0 || loud) console.log(output.trimEnd());
      console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
      return code === 0;
    }),
  );
  return passed.every(Boolean);
}
