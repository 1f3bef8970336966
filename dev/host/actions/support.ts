import type { Ask } from '@/lib/link/actions';
import { Refused } from '@/lib/link/failures';
import { keepFile } from '../files';
import { first, newKey, type Actions, type Host } from '../host';
import { pick } from '../play';

export const support: Actions<'supportSend' | 'supportVideoPart' | 'supportPull' | 'supportMediaLink'> = {
  supportSend: (host, message, { farm }) => {
    const known = () =>
      first<{ id: string; createdAt: string; imagePath: string | null }>(
        host.db,
        'SELECT id, createdAt, mediaPath AS imagePath FROM messages WHERE farm = ? AND sentAs = ?',
        farm,
        message.id,
      );
    if (!known()) addMessage(host, farm, 'farm', message.body, keepMedia(host, farm, message), message.id);
    const { imagePath, ...sent } = known()!;
    return { ...sent, ...(imagePath && { imagePath }) };
  },
  supportVideoPart: (host, { uploadId, index, base64 }, { farm }) => {
    host.db
      .prepare('INSERT OR REPLACE INTO parts VALUES (?, ?, ?, ?)')
      .run(farm, uploadId, index, Buffer.from(base64, 'base64'));
    return {};
  },
  supportPull: (host, { since }, { farm }) => {
    answerFarm(host, farm);
    return {
      messages: messagesOf(host, farm, since ?? '').map(({ id, sentAs, role, body, createdAt, mediaPath }) => ({
        id,
        role,
        body,
        created_at: createdAt,
        has_image: !!mediaPath,
        image_path: mediaPath,
        sent_as: sentAs,
      })),
    };
  },
  supportMediaLink: (host, { path }, { farm }) => {
    const found = first(host.db, 'SELECT 1 FROM files WHERE path = ? AND farm = ?', path, farm);
    return found ? { url: `/api/photo?path=${encodeURIComponent(path)}&code=${farm}` } : {};
  },
};

type Message = {
  id: string;
  sentAs: string | null;
  role: 'farm' | 'team';
  body: string;
  createdAt: string;
  mediaPath: string | null;
};

const messagesOf = (host: Host, farm: string, since: string) =>
  host.db
    .prepare('SELECT * FROM messages WHERE farm = ? AND createdAt > ? ORDER BY createdAt')
    .all(farm, since) as Message[];

const ANSWERS = [
  'Thanks, we have that. Which phone is it on?',
  'That one is ours to put right. It goes out with the next version.',
  'Does it do the same when you close Tavrel and open it again?',
];

/** The made-up support team answers each message once, and sends its photos and voice notes back as its own. */
function answerFarm(host: Host, farm: string) {
  if (host.answersAfter === undefined) return;
  const sql = "SELECT MAX(createdAt) AS at FROM messages WHERE farm = ? AND role = 'team'";
  const asked = messagesOf(host, farm, first<{ at: string | null }>(host.db, sql, farm)?.at ?? '');
  const last = asked.at(-1);
  if (!last || Date.now() - Date.parse(last.createdAt) < host.answersAfter) return;
  for (const { id, body, mediaPath } of asked) {
    const media = /\.(jpg|m4a)$/.test(mediaPath ?? '') ? mediaPath : null;
    const words = media?.endsWith('.m4a') ? '' : pick(body || id, ANSWERS)!;
    addMessage(host, farm, 'team', words && `Made-up answer: ${words}`, media);
  }
}

/** Keeps what came with a message, and gives its path. */
function keepMedia(host: Host, farm: string, { image, voice, video }: Ask<'supportSend'>) {
  const keep = (ending: string, content: Uint8Array) => keepFile(host, farm, `${newKey()}.${ending}`, content);
  if (image) return keep('jpg', Buffer.from(image.base64, 'base64'));
  if (voice) return keep('m4a', Buffer.from(voice.base64, 'base64'));
  if (video) return keep(video.mediaType === 'video/mp4' ? 'mp4' : 'mov', joinParts(host, farm, video));
  return null;
}

function joinParts(host: Host, farm: string, { uploadId, parts }: { uploadId: string; parts: number }) {
  const found = host.db
    .prepare('SELECT content FROM parts WHERE farm = ? AND upload = ? AND part < ? ORDER BY part')
    .all(farm, uploadId, parts) as { content: Uint8Array }[];
  if (found.length !== parts) throw new Refused(400, { error: 'Part of the video is missing' });
  return Buffer.concat(found.map(({ content }) => content));
}

/** Writes a message; a test writes the support team's with it. */
export function addMessage(
  host: Host,
  farm: string,
  role: 'farm' | 'team',
  body: string,
  mediaPath: string | null = null,
  sentAs: string | null = null,
) {
  const last = first<{ at: string | null }>(host.db, 'SELECT MAX(createdAt) AS at FROM messages WHERE farm = ?', farm);
  // No two at one moment, so that "newer than the last" passes none over.
  const at = Math.max(Date.now(), last?.at ? Date.parse(last.at) + 1 : 0);
  host.db
    .prepare('INSERT INTO messages VALUES (?, ?, ?, ?, ?, ?, ?)')
    .run(newKey(), farm, sentAs, role, body, new Date(at).toISOString(), mediaPath);
}
