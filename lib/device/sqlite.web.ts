import { openDatabaseAsync } from 'expo-sqlite';
import type { Handle } from './sqlite';

/** A browser lets one page at a time have the file. */
export async function openFile(name: string): Promise<Handle> {
  const file = await openDatabaseAsync(name).catch((error: unknown) => {
    if (!/NoModificationAllowed|Access Handle/i.test(String(error))) throw error;
    throw new Error('Tavrel is open in another tab. Close it and reload.');
  });
  return {
    all: (sql, ...values) => file.getAllAsync(sql, values),
    run: async (sql, ...values) => (await file.runAsync(sql, values)).changes,
  };
}
