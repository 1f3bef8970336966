// Runs TypeScript in Node, with the tests' names and device faces: node dev/run.mjs dev/host/main.ts
import { resolve } from 'node:path';
import { runnerImport } from 'vite';

const root = resolve(import.meta.dirname, '..');
await runnerImport(resolve(process.argv[2]), {
  configFile: false,
  root,
  resolve: { alias: { '@': root }, extensions: ['.node.ts', '.ts', '.js', '.json'] },
});
