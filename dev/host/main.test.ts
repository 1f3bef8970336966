/*
 * Runs real hosts as separate processes and talks to them over HTTP, to show that several can
 * share one database. `start` launches a host in a temporary folder and waits for the address it
 * prints. Once the test is over the hosts are stopped, and then the folder is removed.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, expect, test } from 'vitest';

const folder = mkdtempSync(join(tmpdir(), 'hosts-'));
const running: ChildProcess[] = [];
afterEach(async () => {
  // Waits for each host to exit, so that none still has its files open when the folder goes.
  await Promise.all(running.map((host) => new Promise((ended) => host.on('exit', ended).kill())));
  rmSync(folder, { recursive: true });
});

/** Starts a host as `npm run host` does, and tells its address. */
async function start() {
  // The scripts' paths are made absolute because the host runs in the temporary folder, where its
  // `.tavrel/host.db` then lands.
  const host = spawn(process.execPath, [resolve('dev/run.mjs'), resolve('dev/host/main.ts')], {
    cwd: folder,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  running.push(host);
  for await (const line of createInterface({ input: host.stdout })) {
    // The match must end in a digit, which drops the comma that follows the port in the host's
    // message.
    const [url] = /http:\S+\d/.exec(line) ?? [];
    if (url) return url;
  }
  throw new Error('The host ended');
}

test('hosts that are started at once each have an address, and keep their farms in one file', async () => {
  const urls = await Promise.all([start(), start()]);
  expect(new Set(urls).size).toBe(2);

  const ask = async (url: string, body: object, key = '') => {
    const headers = { authorization: `Bearer ${key}` };
    const reply = await fetch(`${url}/api/sync`, { method: 'POST', headers, body: JSON.stringify(body) });
    expect(reply.status).toBe(200);
    return (await reply.json()) as { deviceKey: string; joinCode: string; data: { animals: unknown[] } };
  };
  const makeFarms = async (url: string) => {
    const { deviceKey } = await ask(url, { action: 'register' });
    const codes: string[] = [];
    for (let i = 0; i < 2; i++)
      codes.push((await ask(url, { action: 'create', name: 'Test farm' }, deviceKey)).joinCode);
    return { deviceKey, codes };
  };
  const made = await Promise.all(urls.map(makeFarms));
  for (const { deviceKey, codes } of made)
    for (const joinCode of codes) {
      // Every farm is asked of the first host, so those made through the second are found only if
      // both use the same file.
      const { data } = await ask(urls[0]!, { action: 'pull', joinCode }, deviceKey);
      expect(data.animals.length).toBeGreaterThan(60);
    }
});
