import { onceSignal } from './onceSignal';

/** The bundler's own way to fetch a screen: it asks for each script once, and again only where that failed. */
type Loads = { __loadBundleAsync: (path: string) => Promise<void> };

const loads = globalThis as unknown as Loads;
const fetchScript = loads.__loadBundleAsync;
const shared = document.querySelector('script[type=later]')?.getAttribute('src');

/** The router never asks again for a screen that failed to come, so each waits for the signal that it needs. */
const load = (path: string) => onceSignal(path, () => fetchScript(path));

/** Fetches what several screens share, but not the first one: the page only names that script (see dev/build.mjs). */
export const fetchShared = async () => void (shared && (await load(shared)));

// Never beside it: a screen that starts without what it is made of stays broken until the page is loaded anew.
if (shared) loads.__loadBundleAsync = (path) => fetchShared().then(() => load(path));
