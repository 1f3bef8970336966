import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

/** The screens that no button leads to, with the reason. Any other belongs within reach from the five tabs. */
const NO_WAY = {
  flock: 'the sheep’s own page, in Livestock, has all that it shows',
  'hmrc-connected': 'a sign-in returns to it',
  'ledger-connected': 'a sign-in returns to it',
  'mail-connected': 'a sign-in returns to it',
  'to-file': 'Home and a notice lead to it while something is to be reported or posted, and else it has nothing new',
};

const screens = readdirSync('routes', { recursive: true, encoding: 'utf8' })
  .filter((file) => /(^|[\\/])[^_+\\/]+\.tsx$/.test(file)) // no layout, nor what stands in for a missing screen
  .map((file) => file.replaceAll('\\', '/').replace('.tsx', ''));
const tabs = screens.filter((screen) => screen.startsWith('(tabs)/'));

const read = (file: string) => readFileSync(file, 'utf8').replace(/\/\*[^]*?\*\/|(?<=^|\s)\/\/.*$/gm, '');

/** The project's own modules that a file takes more than types from. */
const importsOf = (file: string, code: string) =>
  [...code.matchAll(/^(?:import|export) (?!type )[^;]*?from '([^']+)'|\bimport\('([^']+)'\)/gm)]
    .map(([, still, lazy]) => (still ?? lazy)!)
    .filter((name) => /^(@\/|\.)/.test(name))
    .map((name) => (name.startsWith('@/') ? name.slice(2) : join(dirname(file), name)))
    .flatMap((path) => [`${path}.tsx`, `${path}.ts`].filter(existsSync));

/** The screens whose addresses stand in a file. What only a notice opens, its `screen`, is no way there. */
const namedIn = (code: string) =>
  [...code.matchAll(/(?<!\bscreen: )['"`]\/([^'"`?$]+)/g)]
    .map(([, address]) => address!.replace(/\/$/, '/[id]'))
    .filter((address) => screens.includes(address))
    .map((screen) => `routes/${screen}.tsx`);

test('every screen is within reach of a farmer who begins at the tabs', () => {
  const reached = new Set<string>();
  const follow = (file: string) => {
    // What the rows of Home name can be opened only while it needs the farmer.
    if (reached.has(file) || file.startsWith('lib/today/')) return;
    reached.add(file);
    const code = read(file);
    [...importsOf(file, code), ...namedIn(code)].forEach(follow);
  };
  tabs.forEach((tab) => follow(`routes/${tab}.tsx`));
  expect(screens.filter((screen) => !reached.has(`routes/${screen}.tsx`)).sort()).toEqual(Object.keys(NO_WAY));
});
