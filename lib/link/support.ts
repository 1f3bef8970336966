import { deleteFile, download, fileSize, inDocuments, readBase64 } from '@/lib/device/files';
import { nowIso } from '@/lib/store/ids';
import { meta, setMeta } from '@/lib/store/meta';
import { plainRow } from '@/lib/store/pulled';
import {
  countRepliesSince,
  dropSupportMessage,
  isSupportVideo,
  isSupportVoice,
  lastSupportAt,
  markSupportSent,
  pendingSupportMessages,
  queueSupportMessage,
  saveSupportMessages,
  setSupportImageUri,
  setSupportRefused,
  supportPhotosToFetch,
  voiceSeconds,
  type SupportMessage,
  type SupportWireMessage,
} from '@/lib/store/talk/support';
import type { Ask, Farm } from './actions';
import { atMost } from './atMost';
import { apiHeaders, call, getFarmCode } from './call';
import { isRefusedAs, isUnknownFarm, Refused } from './failures';
import { oneByOne } from './oneByOne';
import { hostUrl, storedFile } from './request';
import { setUnreadReplies } from './unread';
import { writeFor } from './writeFor';

declare module './actions' {
  interface SyncActions {
    supportSend: {
      ask: Farm & {
        /** The queued message's id, by which the host knows a repeat. */
        id: string;
        body: string;
        image?: { base64: string; mediaType: 'image/jpeg' };
        voice?: { base64: string; seconds: number };
        video?: { uploadId: string; parts: number; mediaType: 'video/mp4' | 'video/quicktime' };
      };
      reply: { id?: string; createdAt?: string; imagePath?: string };
    };
    supportVideoPart: { ask: Farm & { uploadId: string; index: number; base64: string }; reply: object };
    supportPull: {
      ask: Farm & { since: string | null; markRead: boolean };
      reply: { messages?: SupportWireMessage[] };
    };
    supportMediaLink: { ask: Farm & { path: string }; reply: { url?: string } };
  }
}

/**
 * Keeps a message, with a photo, video or voice note of this phone, and begins to send it. It gives once the message is
 * kept: a video may take minutes to go.
 */
export async function sendSupport(text: string, media: string | null = null) {
  const body = text.trim();
  if (!body && !media) return;
  await queueSupportMessage(body, media);
  void flushSupport();
}

/** Sends a message once more that the service host refused. */
export async function resendSupport(id: string) {
  await setSupportRefused(id, false);
  void flushSupport();
}

/**
 * Sends the messages that wait, oldest first, and gives how many went. Without signal all of them wait on. One that the
 * service host refuses stays in the talk as refused, one that it fails on waits for the next run, and the others follow.
 */
export const flushSupport = oneByOne(async () => {
  let sent = 0;
  try {
    const joinCode = await getFarmCode();
    if (!joinCode) return 0;
    for (const message of await pendingSupportMessages()) {
      try {
        if (await send(message, joinCode)) sent++;
      } catch (error) {
        if (isAboutMessage(error)) await setSupportRefused(message.id, true);
        else if (!isHostsFault(error)) break;
      }
    }
  } catch {
    // a full phone: the next run goes on from here
  }
  return sent;
});

/** Whether it would be refused every time: it can't be read or is too large. All else says nothing of the message. */
const isAboutMessage = (error: unknown) =>
  error instanceof Refused &&
  [400, 413, 415, 422].includes(error.status) &&
  !isUnknownFarm(error) &&
  !isRefusedAs(error, 'not on that farm');

/** It may go well the next time, and with other messages now. */
const isHostsFault = (error: unknown) => error instanceof Refused && error.status >= 500;

async function send({ id, body, imageUri }: SupportMessage, joinCode: string) {
  const media = imageUri ? await readMedia(id, imageUri, joinCode) : undefined;
  if (!body && !media) {
    await dropSupportMessage(id); // its file is gone, and there is nothing else in it
    return false;
  }
  const reply = await call({ action: 'supportSend', joinCode, id, body, ...media }).catch((error) => {
    if (isAboutMessage(error)) partsGone.delete(joinCode + id); // it may lack some of them
    throw error;
  });
  if (!reply.id || !reply.createdAt) throw new Error('The service host gave the message no id');
  const { id: sentId, createdAt, imagePath } = reply;
  await writeFor(joinCode, (db) => markSupportSent(id, sentId, body, createdAt, imageUri, imagePath, db));
  partsGone.delete(joinCode + id);
  return true;
}

type Media = Pick<Ask<'supportSend'>, 'image' | 'voice' | 'video'>;

async function readMedia(id: string, uri: string, joinCode: string): Promise<Media | undefined> {
  if (isSupportVideo(uri)) return uploadSupportVideo(id, uri, joinCode);
  const base64 = await readBase64(uri).catch(() => '');
  if (!base64) return undefined;
  if (isSupportVoice(uri)) return { voice: { base64, seconds: voiceSeconds(uri) ?? 0 } };
  return { image: { base64, mediaType: 'image/jpeg' } };
}

const PART_BYTES = 2_500_000;

/** How many parts of a message's video a farm's service host has, so that a lost signal doesn't begin it anew. */
const partsGone = new Map<string, number>();

/** Sends a video ahead of its message, in parts that each fit into the phone's memory. */
async function uploadSupportVideo(id: string, uri: string, joinCode: string): Promise<Media | undefined> {
  const size = await fileSize(uri).catch(() => null);
  if (!size) return undefined;
  const parts = Math.ceil(size / PART_BYTES);
  const uploadId = plain(id).slice(-60);
  for (let index = partsGone.get(joinCode + id) ?? 0; index < parts; index++) {
    const base64 = await readBase64(uri, index * PART_BYTES, PART_BYTES);
    await call({ action: 'supportVideoPart', joinCode, uploadId, index, base64 });
    partsGone.set(joinCode + id, index + 1);
  }
  return { video: { uploadId, parts, mediaType: /\.mov$/i.test(uri) ? 'video/quicktime' : 'video/mp4' } };
}

/** An id that is safe in a file's name, whoever gave it. */
const plain = (id: string) => id.replace(/[^a-z0-9_-]/gi, '');

/** One without an id, a sender or a time would come, and be announced, again with every pull. */
const isMessage = (message: SupportWireMessage | null): message is SupportWireMessage =>
  !!message?.id && !!message.role && !!message.created_at;

/** Sends what waits and fetches what is new; gives how many of the new messages the support team wrote. */
export async function pullSupport(markRead = true): Promise<number> {
  const joinCode = await getFarmCode();
  if (!joinCode) return 0;
  await atMost(10, flushSupport()); // no reply waits until a video has gone
  const reply = await call({ action: 'supportPull', joinCode, since: await lastSupportAt(), markRead });
  const messages = (Array.isArray(reply.messages) ? reply.messages.map(plainRow) : []).filter(isMessage);
  await writeFor(joinCode, (db) => saveSupportMessages(messages, db));
  await atMost(10, fetchSupportPhotos()).catch(() => {}); // neither the chat nor a sync waits long for pictures
  return messages.filter((message) => message.role === 'team').length;
}

const PHOTOS_AT_ONCE = 20;

/** The open chat soon asks for more. Pictures that the service host no longer has don't count, or no others would come. */
const fetchSupportPhotos = oneByOne(async () => {
  const joinCode = await getFarmCode();
  if (!joinCode) return;
  const { authorization } = await apiHeaders().catch(() => ({ authorization: '' }));
  let fetched = 0;
  for (const { id, imagePath } of await supportPhotosToFetch()) {
    if (fetched === PHOTOS_AT_ONCE) return;
    const file = inDocuments(`support-in-${plain(id)}.jpg`);
    const url = storedFile(imagePath, joinCode);
    const status = await atMost(60, download(url, file, authorization ? { authorization } : {})).catch(() => 0);
    if (status === undefined) return; // a dead connection: the others would wait as long
    if (status !== 200) {
      await deleteFile(file).catch(() => {});
      continue;
    }
    await setSupportImageUri(id, file);
    fetched++;
  }
});

/** Counts the replies that came since the farmer last had the chat open, and has the Home tab show it. */
export async function unreadSupportCount(): Promise<number> {
  const count = await countRepliesSince(await meta('supportLastSeen'));
  setUnreadReplies(count);
  return count;
}

export async function markSupportSeen() {
  await setMeta('supportLastSeen', nowIso());
  setUnreadReplies(0);
}

/** Where a video or voice note that the service host keeps can be played. */
export async function supportVideoLink(path: string): Promise<string | null> {
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  const { url } = await call({ action: 'supportMediaLink', joinCode, path });
  return url?.startsWith('/') ? hostUrl(url) : url || null;
}
