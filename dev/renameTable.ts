import { write } from '@/lib/store/db';

/** Takes a table away from the screens, or brings it back, without a word: else they would read anew before "Try again". */
export const renameTable = (from: string, to: string) => write((db) => db.note(`ALTER TABLE ${from} RENAME TO ${to}`));
