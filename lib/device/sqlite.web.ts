import { openDatabaseAsync } from 'expo-sqlite';
import type { OpenFile } from './sqlite';

/** A browser lets one page at a time have the file. */
export async function openFile(name: string): Promise<OpenFile> {
  await untilFree();
  looking ??= setInterval(() => void folder().catch(() => {}), 120_000);
  const close = (endWorker ??= holdWorker());
  try {
    const file = await openDatabaseAsync(name);
    // A browser has no memory that connections share, which the write-ahead log asks for unless there is only one. With
    // the log, and room for the pages in use, saves take a third of the time and a farm's first sync half.
    await file.getAllAsync('PRAGMA locking_mode = EXCLUSIVE');
    await file.getAllAsync('PRAGMA cache_size = -65536');
    return {
      all: (sql, ...values) => file.getAllAsync(sql, values),
      run: async (sql, ...values) => (await file.runAsync(sql, values)).changes,
      close: async () => close(),
    };
  } catch (error) {
    close();
    throw error;
  }
}

/**
 * A private window of Chromium forgets files that nobody touched for ten minutes, though SQLite has them open: no save works
 * from then on. Whoever asks for their folder touches them.
 */
let looking: ReturnType<typeof setInterval> | undefined;

const folder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle('expo-sqlite');

let endWorker: (() => void) | undefined;

/**
 * SQLite lives in a worker that its package starts once and keeps. One that failed to open its files opens nothing more,
 * and holds those that it has. So the package gets a stand-in, behind which a worker can end and the next one begin.
 */
function holdWorker() {
  const RealWorker = globalThis.Worker;
  let worker: Worker | undefined;
  globalThis.Worker = function (...start: ConstructorParameters<typeof Worker>) {
    globalThis.Worker = RealWorker; // the first one that is started from here on is SQLite's
    const heard: Parameters<Worker['addEventListener']>[] = [];
    const begin = () => {
      worker = new RealWorker(...start);
      for (const listener of heard) worker.addEventListener(...listener);
      return worker;
    };
    return {
      addEventListener: (...listener: (typeof heard)[number]) => void heard.push(listener),
      postMessage: (message: unknown) => (worker ?? begin()).postMessage(message),
    };
  } as unknown as typeof Worker;
  return () => {
    worker?.terminate();
    worker = undefined;
  };
}

/** Reloaded in the middle of its work, the page before still holds the file for a moment. */
async function untilFree() {
  const from = performance.now();
  while (await isHeld()) {
    if (performance.now() - from > 5000) throw new Error('Tavrel is open in another tab. Close it, then try again.');
    await new Promise((next) => setTimeout(next, 50));
  }
}

async function isHeld() {
  try {
    for await (const file of (await folder()).values())
      if (file.kind === 'file') await (await (file as FileSystemFileHandle).createWritable()).abort();
    return false;
  } catch (error) {
    return error instanceof DOMException && error.name === 'NoModificationAllowedError';
  }
}
