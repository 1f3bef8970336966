// npm run soak: phones and the service host, played through from thousands of seeds. What fails tells its seed.
import { installPackages } from './tasks.mjs';

installPackages();
process.argv.splice(2, 0, 'dev/soak/main.ts');
await import('./run.mjs');
