// npm run build: the bundles for the browser and the phones, into dist/, with their sizes.
// node dev/build.mjs web: the browser's alone.
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { installPackages, root, together, tool } from './tasks.mjs';

installPackages();
const platforms = process.argv[2] ? [process.argv[2]] : ['web', 'android', 'ios'];
const passed = await together(
  platforms.map((platform) => ({
    name: `${platform} bundle`,
    command: tool('expo'),
    args: ['export', '--platform', platform, '--output-dir', `dist/${platform}`],
    env: { CI: '1' },
  })),
);
if (!passed) process.exit(1);

const files = (folder) =>
  readdirSync(folder, { recursive: true })
    .map((name) => join(folder, name))
    .filter((name) => statSync(name).isFile());

for (const platform of platforms) {
  const code = files(join(root, 'dist', platform)).filter((name) => /\.(js|hbc)$/.test(name));
  const kb = (names, size) => `${Math.round(names.reduce((sum, name) => sum + size(readFileSync(name)), 0) / 1024)} KB`;
  if (platform === 'web') {
    const first = firstScreen(join(root, 'dist/web'), code);
    console.log(
      `web: ${kb(first, (text) => gzipSync(text).length)} gzipped for the first screen, ${kb(code, (text) => gzipSync(text).length)} in all`,
    );
  } else console.log(`${platform}: ${kb(code, (text) => text.length)} of bytecode`);
}

/** The page's own scripts, and the chunks that Home and its layouts are fetched with. */
function firstScreen(folder, code) {
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  return code.filter((name) => {
    const path = name.slice(folder.length).replaceAll('\\', '/');
    // Packages have files named index too: Home's is the one with its words.
    const isHome = () => /\/index-/.test(path) && readFileSync(name, 'utf8').includes('Ask Farmer Tovo');
    return page.includes(path) || /\/_layout-/.test(path) || isHome();
  });
}
