// npm run build: the bundles for the browser and the phones, into dist/, with their sizes. It fails when too much comes before Home.
// node dev/build.mjs web: the browser's alone; android ios: both phones'.
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { installPackages, root, together, tool } from './tasks.mjs';

/** So that a farmer on a weak signal sees Home within half a minute. */
const MOST_AT_FIRST = 790 * 1024;

// A phone's bundle is compiled here and not by expo, so that the trials have what went in: Node runs no bytecode. No page
// tells a phone where the service host is, so there must be some address; a trial puts its own in its place.
const FOR_PHONES = ['--no-bytecode', '--no-minify'];
const HOST = process.env.EXPO_PUBLIC_SERVICE_HOST ?? 'https://host.invalid';
const COMPILERS = { linux: 'linux64-bin/hermesc', darwin: 'osx-bin/hermesc', win32: 'win64-bin/hermesc.exe' };

installPackages();
const asked = process.argv.slice(2);
const platforms = asked.length ? asked : ['web', 'android', 'ios'];
const filesOf = (platform) =>
  readdirSync(join(root, 'dist', platform), { recursive: true })
    .map((name) => join(root, 'dist', platform, name))
    .filter((name) => statSync(name).isFile());

const bundle = (platform) => {
  const args = ['export', '--platform', platform, '--output-dir', `dist/${platform}`];
  const step = { name: `${platform} bundle`, command: tool('expo'), args, env: { CI: '1' } };
  if (platform === 'web') return step;
  return { ...step, args: [...args, ...FOR_PHONES], env: { CI: '1', EXPO_PUBLIC_SERVICE_HOST: HOST } };
};
const compile = (platform) => {
  const code = filesOf(platform).filter((name) => name.endsWith('.js'));
  const command = join(root, 'node_modules/hermes-compiler/hermesc', COMPILERS[process.platform]);
  const args = ['-O', '-emit-binary', '-out', `dist/${platform}/index.hbc`, ...code];
  return { name: `${platform} bytecode`, command, args };
};
const phones = platforms.filter((platform) => platform !== 'web');
if (!(await together(platforms.map(bundle))) || !(await together(phones.map(compile)))) process.exit(1);

// Metro puts every module that two screens share into one script, and has the page fetch that before the first screen.
// Home needs nothing of it, so here the page only names it: lib/device/sharedScripts fetches it once Home stands.
if (platforms.includes('web')) {
  const page = join(root, 'dist/web/index.html');
  const html = readFileSync(page, 'utf8');
  writeFileSync(page, html.replace(/<script (src="[^"]*\/__common-[^"]*") defer>/, '<script type="later" $1>'));
  // A module that the first screen imports later has an address only where no other file imports it.
  const isLost = (name) => /\bindex-[^/\\]*\.js$/.test(name) && /"?paths"?:\{\}/.test(readFileSync(name, 'utf8'));
  if (filesOf('web').some(isLost))
    throw new Error('The first screen imports a module later that others share. See lib/land/look/landForLook.ts.');
}

const kb = (bytes) => `${Math.round(bytes / 1024)} KB`;
const bytesOf = (names, size) => names.reduce((sum, name) => sum + size(name), 0);
const plain = (name) => statSync(name).size;
/** As a server sends it: pictures and faces are packed already. */
const packed = (name) => (/\.(png|ico|woff2)$/.test(name) ? plain(name) : gzipSync(readFileSync(name)).length);

for (const platform of platforms) {
  const files = filesOf(platform);
  const code = files.filter((name) => name.endsWith(platform === 'web' ? '.js' : '.hbc'));
  if (platform !== 'web') {
    console.log(`${platform}: ${kb(bytesOf(code, plain))} of bytecode`);
    continue;
  }
  const first = bytesOf(firstScreen(files), packed);
  console.log(`web: ${kb(first)} before Home stands, scripts of ${kb(bytesOf(code, packed))} in all`);
  if (first > MOST_AT_FIRST) {
    console.error(
      `More than ${kb(MOST_AT_FIRST)} before Home stands. Does a screen's package load with the app? See lazyView.`,
    );
    process.exitCode = 1;
  }
}

/**
 * What a browser fetches before Home stands: the page, its scripts, the chunks of the layouts, of the database and of
 * Home, and the files that these name, but for those that wait until they are drawn.
 */
function firstScreen(files) {
  const text = (name) => readFileSync(name, 'utf8');
  const page = files.find((name) => name.endsWith('index.html'));
  const isNamedIn = (texts) => (name) => texts.some((words) => words.includes(basename(name)));
  const isFirst = isNamedIn([text(page).replace(/<script type="later".*?>/, '')]);
  // Packages have files named index too, and a screen is called worker: these two are known by their words.
  const isHome = (name) => basename(name).startsWith('index-') && text(name).includes('Ask Farmer Tovo');
  const isDatabase = (name) => basename(name).startsWith('worker-') && text(name).includes('wa-sqlite');
  const isLayout = (name) => basename(name).startsWith('_layout-');
  const scripts = files.filter(
    (name) => name.endsWith('.js') && [isFirst, isLayout, isDatabase, isHome].some((is) => is(name)),
  );
  const isNamed = isNamedIn(scripts.map(text));
  const isLater = (name) => /expo-router.assets|jetbrains-mono|-ext\.|-signs\./.test(name);
  const others = files.filter((name) => !name.endsWith('.js') && (isFirst(name) || (isNamed(name) && !isLater(name))));
  return [page, ...scripts, ...others];
}
