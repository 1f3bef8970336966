// npm run bench: speeds on the biggest farm, each as a ratio to bare SQLite in the same run.
import { installPackages } from './tasks.mjs';

installPackages();
process.argv[2] = 'dev/bench/main.ts';
await import('./run.mjs');
