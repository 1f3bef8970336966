import { openDatabaseAsync } from 'expo-sqlite';
import type { Handle } from './sqlite';

/** A browser lets one page at a time have the file. */
export async function openFile(name: string): Promise<Handle> {
  await untilFree();
  const file = await openDatabaseAsync(name);
  // A browser has no memory that connections share, which the write-ahead log asks for unless there is only one. With
  // the log, and room for the pages in use, saves take a third of the time and a farm's first sync half.
  await file.getAllAsync('PRAGMA locking_mode = EXCLUSIVE');
  await file.getAllAsync('PRAGMA cache_size = -65536');
  return {
    all: (sql, ...values) => file.getAllAsync(sql, values),
    run: async (sql, ...values) => (await file.runAsync(sql, values)).changes,
  };
}

/**
 * Reloaded in the middle of its work, the page before still holds the file for a moment. Opening it then would fail,
 * and after one such failure SQLite opens nothing more until the next reload.
 */
async function untilFree() {
  while (await isHeld()) {
    const pageAge = performance.now();
    if (pageAge > 5000) throw new Error('Tavrel is open in another tab. Close it and reload.');
    await new Promise((next) => setTimeout(next, 50));
  }
}

async function isHeld() {
  try {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('expo-sqlite');
    for await (const file of folder.values())
      if (file.kind === 'file') await (await (file as FileSystemFileHandle).createWritable()).abort();
    return false;
  } catch (error) {
    return error instanceof DOMException && error.name === 'NoModificationAllowedError';
  }
}
