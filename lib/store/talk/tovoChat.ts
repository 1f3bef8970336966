import { type Db } from '@/lib/store/db';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';

/** The folder of the photos that the chat shows. */
export const TOVO_PHOTOS = 'tovo/';

/** How many messages of the chat with the assistant are kept. */
const KEPT = 40;

export async function loadTovoChat<Message>(open?: Db): Promise<Message[] | null> {
  const messages = (await meta('tovoChat', open)) as Message[];
  return messages.length ? messages : null;
}

export const saveTovoChat = (messages: readonly unknown[], open?: Db) =>
  setMeta('tovoChat', messages.slice(-KEPT), open);

export const clearTovoChat = (open?: Db) => removeMeta('tovoChat', open);
