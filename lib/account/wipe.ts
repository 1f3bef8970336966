import { deleteFile, inDocuments, listFolder } from '@/lib/device/files';
import { cancelAllNotices } from '@/lib/device/notify';
import { endTurns } from '@/lib/link/sync/turns';
import { getDb, save } from '@/lib/store/db';
import { TABLE_NAMES } from '@/lib/store/schema';

/**
 * Removes every record, setting, file and reminder from the phone, but for the file to `keep`. A sync under way ends
 * first, or it would bring rows back. Either all tables are emptied or, with an error, none.
 */
export const wipePhone = (keep?: string) =>
  endTurns(async () => {
    await save(async (db) => {
      for (const table of TABLE_NAMES) await db.run(`DELETE FROM ${table}`);
    });
    // SQLite leaves deleted words in its files until it needs the room.
    const db = await getDb();
    for (const tidy of ['VACUUM', 'PRAGMA wal_checkpoint(TRUNCATE)']) await db.all(tidy).catch(() => {});
    await cancelAllNotices().catch(() => {});
    const names = await listFolder(inDocuments()).catch(() => []);
    for (const name of names)
      if (name !== keep && !isDatabase(name)) await deleteFile(inDocuments(name)).catch(() => {});
  });

const isDatabase = (name: string) => name === 'SQLite' || /\.db(-wal|-shm)?$/.test(name);
