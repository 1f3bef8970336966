import { resolve } from 'node:path';
import { build, type Rolldown } from 'vite';

const root = resolve(import.meta.dirname, '../..');

/** Makes one piece of code of a file and all that it imports. */
export async function bundle(entry: string, alias: { find: RegExp; replacement: string }[] = []) {
  const built = (await build({
    configFile: false,
    logLevel: 'warn',
    root,
    resolve: { alias: [...alias, { find: /^@\//, replacement: `${root}/` }], extensions: ['.node.ts', '.ts', '.js'] },
    ssr: { noExternal: true, external: ['@photostructure/sqlite', 'playwright-core'] },
    build: { ssr: resolve(root, entry), write: false, minify: false, rollupOptions: { output: { format: 'cjs' } } },
  })) as Rolldown.RolldownOutput;
  return built.output[0].code;
}

/** The app as a phone of the soak runs it. */
export const bundleApp = () =>
  bundle('dev/soak/phone.ts', [
    {
      find: /^@\/lib\/device\/(sqlite|files|secrets|notify|dialogs)$/,
      replacement: resolve(root, 'dev/soak/device.ts'),
    },
    { find: /^\.\/device$/, replacement: resolve(root, 'dev/soak/device.ts') },
    { find: /^@\/lib\/device\/inside$/, replacement: resolve(root, 'lib/device/inside.ts') },
  ]);
