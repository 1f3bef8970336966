// npm test: everything but the phones' own bundles, which --phones builds and tries too. npm run check: the fast part of it,
// for every few minutes.
import { findChromium, installPackages, run, together, tool } from './tasks.mjs';

const fast = process.argv.includes('--fast');
const phones = process.argv.includes('--phones');
installPackages();
const chromium = fast ? '' : findChromium();

// Writes the types of the routes, so that a link to a screen that doesn't exist fails the type check.
await run(tool('expo'), ['customize', 'tsconfig.json'], { CI: '1' });

const vitest = (name, ...projects) => ({
  name,
  command: tool('vitest'),
  args: ['run', ...projects.flatMap((project) => ['--project', project])],
  loud: true,
});
const build = (name, ...platforms) => ({ name, command: process.execPath, args: ['dev/build.mjs', ...platforms] });

// It takes longest and keeps one core busy, so the walks don't wait for it.
const lint = together([{ name: 'lint', command: tool('eslint'), args: ['.', '--max-warnings', '0'] }]);

const checks = [
  { name: 'types', command: tool('tsc'), args: ['--noEmit'] },
  { name: 'format', command: tool('prettier'), args: ['--check', '.'] },
  vitest('tests', 'store', 'screens'),
];
if (!fast) checks.push(build('browser bundle', 'web'));
let passed = await together(checks);

async function tryPhones() {
  const bundles = { ...build('phones’ bundles', 'android', 'ios'), loud: true };
  return (await together([bundles])) && together([vitest('phones’ trials', 'phones')]);
}
if (passed && !fast) {
  const walks = { ...vitest('browser walks', 'walks'), env: { CHROMIUM: chromium } };
  const parts = await Promise.all([together([walks]), !phones || tryPhones()]);
  passed = parts.every(Boolean);
}
process.exit((await lint) && passed ? 0 : 1);
