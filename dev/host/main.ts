import { mkdirSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { todayIso } from '@/lib/base/days';
import { openHost } from './host';
import { serveHost } from './server';
import { makeTestHerd } from './testHerd';

// Keeps its farms from one start to the next, beside the project.
const { values } = parseArgs({
  args: process.argv.slice(3),
  options: { port: { type: 'string', default: '8300' }, cattle: { type: 'string', default: '60' } },
});
mkdirSync('.tavrel', { recursive: true });
const testHerd = () => makeTestHerd({ today: todayIso(), cattle: Number(values.cattle) });
const { url } = await serveHost(openHost('.tavrel/host.db', { testHerd, answersAfter: 5000 }), Number(values.port));
console.log(`Service host at ${url}, with a test farm of ${values.cattle} cattle for each new phone`);
console.log(`What it would have sent by e-mail: ${url}/outbox`);
