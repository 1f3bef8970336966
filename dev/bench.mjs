// npm run bench: how long a farmer waits on the biggest farm. One part alone: npm run bench -- home
import { findChromium, installPackages } from './tasks.mjs';

installPackages();
process.env.CHROMIUM = findChromium();
process.argv.splice(2, 0, 'dev/bench/main.ts');
await import('./run.mjs');
