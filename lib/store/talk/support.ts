import { select, selectOne, write, type Db } from '@/lib/store/db';
import { localId, nowIso } from '@/lib/store/ids';
import { insert, replace, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

/** The talk with the support team. It travels by its own messages, not with the farm's records. */
export type SupportMessage = Row<'support_messages', { role: 'farm' | 'team' }>;

/** A message as the service host gives it. */
export type SupportWireMessage = {
  id: string;
  role: 'farm' | 'team';
  body: string;
  created_at: string;
  has_image: boolean;
  image_path?: string | null;
  /** The id that it waited under on the farm's phone, where the host knows that. */
  sent_as?: string | null;
};

/** The latest 300 messages, oldest first, with those that still wait for signal. */
export const listSupportMessages = async (open?: Db) =>
  (
    await select<SupportMessage>(open, 'SELECT * FROM support_messages ORDER BY createdAt DESC, rowid DESC LIMIT 300')
  ).reverse();

/** When the support team last wrote. Only what came after it can be new: the farm's own messages pass a reply by. */
export async function lastSupportAt(open?: Db) {
  const sql = "SELECT MAX(createdAt) AS at FROM support_messages WHERE role = 'team' AND julianday(createdAt)";
  return (await selectOne<{ at: string | null }>(open, sql))?.at ?? null;
}

/** How many messages the support team has written since then. */
export async function countRepliesSince(time: string, open?: Db) {
  const sql = "SELECT COUNT(*) AS n FROM support_messages WHERE role = 'team' AND createdAt > ?";
  return (await selectOne<{ n: number }>(open, sql, time))?.n ?? 0;
}

/**
 * Takes in messages from the service host; a picture that is on this phone already stays. Each pull brings what the farm
 * wrote since the last reply again: only a message that differs is written, or all open screens would read anew.
 */
export const saveSupportMessages = (messages: SupportWireMessage[], open?: Db) =>
  write(async (db) => {
    for (const message of messages) {
      if (!message?.id || !message.role || !message.created_at) continue;
      // One whose answer got lost still waits here: it is this one, and would stand twice in the talk.
      if (message.sent_as)
        await db.run('UPDATE OR REPLACE support_messages SET id = ? WHERE id = ?', message.id, message.sent_as);
      await db.run(
        `INSERT INTO support_messages (id, role, body, createdAt, sent, hasImage, imagePath) VALUES (?, ?, ?, ?, 1, ?, ?)
         ON CONFLICT (id) DO UPDATE SET role = excluded.role, body = excluded.body, createdAt = excluded.createdAt,
           sent = 1, hasImage = excluded.hasImage, imagePath = excluded.imagePath
         WHERE (role, body, createdAt, sent, hasImage, imagePath) IS NOT
           (excluded.role, excluded.body, excluded.createdAt, 1, excluded.hasImage, excluded.imagePath)`,
        message.id,
        message.role,
        message.body ?? '',
        message.created_at,
        message.has_image ? 1 : 0,
        message.image_path ?? null,
      );
    }
  }, open);

/** Pictures that the phone hasn't fetched yet; videos and voice notes are opened from the service host. */
export const supportPhotosToFetch = (open?: Db) =>
  select<{ id: string; imagePath: string }>(
    open,
    `SELECT id, imagePath FROM support_messages
     WHERE hasImage = 1 AND imageUri IS NULL AND imagePath <> ''
       AND imagePath NOT LIKE '%.mp4' AND imagePath NOT LIKE '%.mov' AND imagePath NOT LIKE '%.m4a'
     ORDER BY createdAt DESC`,
  );

export const setSupportImageUri = (messageId: string, imageUri: string, open?: Db) =>
  write((db) => update(db, 'support_messages', messageId, { imageUri }), open);

/** Keeps a message until it can go. */
export const queueSupportMessage = (body: string, imageUri: string | null = null, open?: Db) =>
  write(async (db) => {
    const message = {
      id: localId(),
      role: 'farm' as const,
      body,
      createdAt: nowIso(),
      sent: 0,
      imageUri,
      hasImage: imageUri ? 1 : 0,
    };
    await insert(db, 'support_messages', message);
    return message;
  }, open);

export const pendingSupportMessages = (open?: Db) =>
  select<SupportMessage>(open, 'SELECT * FROM support_messages WHERE sent = 0 ORDER BY createdAt, rowid');

/** The service host refuses a message: it stays in the talk, and waits to go again only once that is taken back. */
export const setSupportRefused = (messageId: string, isRefused: boolean, open?: Db) =>
  write((db) => update(db, 'support_messages', messageId, { sent: isRefused ? -1 : 0 }), open);

/** Puts the message that the service host took in place of the one that waited, whether or not it came back already. */
export const markSupportSent = (
  queuedId: string,
  sentId: string,
  body: string,
  createdAt: string,
  imageUri: string | null = null,
  imagePath: string | null = null,
  open?: Db,
) =>
  write(async (db) => {
    // It is gone where a pull brought it back first, or the phone was wiped meanwhile.
    if (!(await db.run('DELETE FROM support_messages WHERE id = ?', queuedId))) return;
    const hasImage = imageUri ? 1 : 0;
    await replace(db, 'support_messages', {
      id: sentId,
      role: 'farm',
      body,
      createdAt,
      sent: 1,
      imageUri,
      hasImage,
      imagePath,
    });
  }, open);

export const dropSupportMessage = (messageId: string, open?: Db) =>
  write((db) => db.run('DELETE FROM support_messages WHERE id = ?', messageId), open);

export const isSupportVideo = (file?: string | null) => /\.(mp4|mov)$/i.test(file ?? '');
export const isSupportVoice = (file?: string | null) => /\.m4a$/i.test(file ?? '');

/** The length that a voice note's name tells; null where it tells none. */
export const voiceSeconds = (file?: string | null) => Number(/-(\d+)s\.m4a$/i.exec(file ?? '')?.[1]) || null;
