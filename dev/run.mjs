// Runs TypeScript in Node, with the tests' names and device faces: node dev/run.mjs dev/host/main.ts
import { resolve } from 'node:path';
import { installPackages, root } from './tasks.mjs';

installPackages();
const { runnerImport } = await import('vite');
await runnerImport(resolve(process.argv[2]), {
  configFile: false,
  root,
  resolve: { alias: { '@': root }, extensions: ['.node.ts', '.ts', '.js', '.json'] },
});
