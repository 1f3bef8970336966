// npm run bench: speeds on the biggest farm, each as a ratio to bare SQLite in the same run.
import { findChromium, installPackages } from './tasks.mjs';

installPackages();
process.env.CHROMIUM = findChromium();
process.argv[2] = 'dev/bench/main.ts';
await import('./run.mjs');
