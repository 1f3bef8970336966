import { write, type Db } from '@/lib/store/db';
import { getMetaValue, readJson, removeMeta, setMeta } from '@/lib/store/meta';

/** How many messages of the chat with the assistant are kept. */
const KEPT = 40;

export async function loadTovoChat<Message>(open?: Db): Promise<Message[] | null> {
  const stored = readJson(await getMetaValue('tovoChat', open));
  return Array.isArray(stored) ? stored : null;
}

export const saveTovoChat = (messages: readonly unknown[], open?: Db) =>
  write(async (db) => {
    await setMeta(db, 'tovoChat', JSON.stringify(messages.slice(-KEPT)));
  }, open);

export const clearTovoChat = (open?: Db) => write((db) => removeMeta(db, 'tovoChat'), open);
