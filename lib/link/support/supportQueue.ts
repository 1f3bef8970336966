import { shape, textIn, timeIn } from '@/lib/base/shape';
import { fileSize, readBase64 } from '@/lib/device/files';
import type { Ask, Farm } from '@/lib/link/actions';
import { call, getFarmCode } from '@/lib/link/call';
import { isRefusedAs, isUnknownFarm, NoAnswer, NotSent, Refused } from '@/lib/link/failures';
import { oneByOne } from '@/lib/link/oneByOne';
import { writeFor } from '@/lib/link/writeFor';
import {
  dropSupportMessage,
  isSupportVideo,
  isSupportVoice,
  markSupportSent,
  pendingSupportMessages,
  queueSupportMessage,
  setSupportRefused,
  voiceSeconds,
  type SupportMessage,
} from '@/lib/store/talk/support';

declare module '@/lib/link/actions' {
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
 * service host refuses stays in the talk as refused, one that fails otherwise waits for the next run, and the others follow.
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
        else if (isAboutAll(error)) break;
      }
    }
  } catch {
    // a full phone: the next run goes on from here
  }
  return sent;
});

/** Whether it would be refused every time: it can't be read or is too large. */
const isAboutMessage = (error: unknown) =>
  error instanceof Refused &&
  [400, 413, 415, 422].includes(error.status) &&
  !isUnknownFarm(error) &&
  !isRefusedAs(error, 'not on that farm');

/** Whether the next message would fare no better now: there is no signal, or the service host takes nothing from here. */
const isAboutAll = (error: unknown) =>
  error instanceof Refused ? error.status < 500 : error instanceof NotSent || error instanceof NoAnswer;

const readSent = shape({ id: textIn, createdAt: timeIn }, { imagePath: textIn });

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
  const answer = readSent(reply);
  if (!answer) throw new Error('The service host gave the message no id');
  const { id: sentId, createdAt, imagePath } = answer;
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

/** An id that is safe in a file's name, whoever gave it. */
export const plainId = (id: string) => id.replace(/[^a-z0-9_-]/gi, '');

const PART_BYTES = 2_500_000;

/** How many parts of a message's video a farm's service host has, so that a lost signal doesn't begin it anew. */
const partsGone = new Map<string, number>();

/** Sends a video ahead of its message, in parts that each fit into the phone's memory. */
async function uploadSupportVideo(id: string, uri: string, joinCode: string): Promise<Media | undefined> {
  const size = await fileSize(uri).catch(() => null);
  if (!size) return undefined;
  const parts = Math.ceil(size / PART_BYTES);
  const uploadId = plainId(id).slice(-60);
  for (let index = partsGone.get(joinCode + id) ?? 0; index < parts; index++) {
    const base64 = await readBase64(uri, index * PART_BYTES, PART_BYTES);
    await call({ action: 'supportVideoPart', joinCode, uploadId, index, base64 });
    partsGone.set(joinCode + id, index + 1);
  }
  return { video: { uploadId, parts, mediaType: /\.mov$/i.test(uri) ? 'video/quicktime' : 'video/mp4' } };
}
