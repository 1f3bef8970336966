// npm test: everything. npm run check: the fast part of it, for every few minutes.
import { findChromium, installPackages, run, together, tool } from './tasks.mjs';

const fast = process.argv.includes('--fast');
installPackages();
const chromium = fast ? '' : findChromium();

// Writes the types of the routes, so that a link to a screen that doesn't exist fails the type check.
await run(tool('expo'), ['customize', 'tsconfig.json'], { CI: '1' });

const steps = [
  { name: 'types', command: tool('tsc'), args: ['--noEmit'] },
  { name: 'lint', command: tool('eslint'), args: ['.', '--max-warnings', '0'] },
  { name: 'format', command: tool('prettier'), args: ['--check', '.'] },
  { name: 'tests', command: tool('vitest'), args: ['run', '--project', 'store', '--project', 'screens'], loud: true },
];
if (!fast) steps.push({ name: 'browser bundle', command: process.execPath, args: ['dev/build.mjs', 'web'] });
let passed = await together(steps);

if (passed && !fast) {
  const args = ['run', '--project', 'walks'];
  passed = await together([
    { name: 'browser walks', command: tool('vitest'), args, env: { CHROMIUM: chromium }, loud: true },
  ]);
}
process.exit(passed ? 0 : 1);
