import { mkdirSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { takePort } from '@/dev/tasks.mjs';
import { todayIso } from '@/lib/base/days';
import { openHost } from './host';
import { serveHost } from './server';
import { makeTestHerd } from './testHerd';

// Keeps its farms from one start to the next, beside the project. Several hosts may run at once, on the same farms.
const { values } = parseArgs({
  args: process.argv.slice(3),
  options: { port: { type: 'string' }, cattle: { type: 'string', default: '60' } },
});
mkdirSync('.tavrel', { recursive: true });
const testHerd = () => makeTestHerd({ today: todayIso(), cattle: Number(values.cattle) });
const host = openHost('.tavrel/host.db', { testHerd, answersAfter: 5000 });
const { url } = await serveHost(host, values.port ? Number(values.port) : await takePort(8300));
console.log(`Service host at ${url}, with a test farm of ${values.cattle} cattle for each new phone`);
console.log(`What it would have sent by e-mail: ${url}/outbox`);
