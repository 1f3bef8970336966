// npm start: the app in a browser, with a local service host and a farm full of animals.
// npm start -- --cattle 1500: a big farm.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { installPackages, root, tool } from './tasks.mjs';

installPackages();

/** The first free port from the usual one on, so that two copies can run side by side. */
async function freePort(port) {
  const taken = await new Promise((answer) => {
    const probe = createServer();
    probe.once('error', () => answer(true));
    probe.listen(port, () => probe.close(() => answer(false)));
  });
  return taken ? freePort(port + 1) : port;
}

const hostPort = await freePort(8300);
const appPort = await freePort(8081);
const host = spawn(
  process.execPath,
  ['dev/run.mjs', 'dev/host/main.ts', '--port', hostPort, ...process.argv.slice(2)],
  {
    cwd: root,
    stdio: 'inherit',
  },
);
const app = spawn(tool('expo'), ['start', '--web', '--port', appPort], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, EXPO_PUBLIC_SERVICE_HOST: `http://localhost:${hostPort}` },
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
    process.exitCode ||= code ?? 0;
  });
