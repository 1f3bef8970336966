import { SHORTEST_MS } from '@/lib/base/voice';
import { Told } from '@/lib/device/dialogs';
import { copyFile, deleteFile, fileSize, inDocuments, writeBase64 } from '@/lib/device/files';
import { fullPhone } from '@/lib/device/fullPhone';
import type { Photo } from '@/lib/device/photos';
import type { Video } from '@/lib/device/videos';
import { isSupportVideo, isSupportVoice, type SupportMessage } from '@/lib/store/talk/support';

/** The longest video that is offered, in seconds, and the longest that is taken, in ms: some phones run a little over. */
export const VIDEO_SECONDS = 60;
const VIDEO_MAX_MS = 61_000;
export const SUPPORT_VIDEO_MAX_BYTES = 45 * 1024 * 1024;
/** At this length a voice note ends and is sent, in ms. */
export const VOICE_MAX_MS = 120_000;

const JUST_THE_BIT = 'Keep it under a minute: just the bit that shows the problem.';
const tooBig = () => new Told('That video is too big', JUST_THE_BIT);

/** Keeps a picked photo for the support team, and gives its address. Whatever can't be kept is told. */
export async function keepPhoto({ base64 }: Photo) {
  const address = inDocuments(`support-${Date.now()}.jpg`);
  await writeBase64(address, base64).catch(() => fail("Couldn't add that photo", 'Try again in a minute.'));
  return address;
}

/** The same for a video, if it is short and small enough. */
export async function keepVideo({ address, name, ms, bytes }: Video) {
  if (ms > VIDEO_MAX_MS) throw new Told('That video is too long', JUST_THE_BIT);
  if (bytes > SUPPORT_VIDEO_MAX_BYTES) throw tooBig();
  const kept = inDocuments(`support-${Date.now()}.${/\.mov$/i.test(name) ? 'mov' : 'mp4'}`);
  let size: number | null;
  try {
    await copyFile(address, kept);
    size = await fileSize(kept);
  } catch {
    await deleteFile(kept).catch(() => {}); // what a full phone left of it
    return fail("Couldn't add that video", 'Try again, or send a photo instead.');
  }
  if ((size ?? 0) <= SUPPORT_VIDEO_MAX_BYTES) return kept;
  await deleteFile(kept).catch(() => {});
  throw tooBig();
}

/** The same for a recording. Its name tells its length. */
export async function keepVoice({ uri, ms }: { uri: string | null; ms: number }) {
  if (ms < SHORTEST_MS) throw new Told('Too quick', 'Tap the microphone, say your piece, then tap the tick.');
  const address = inDocuments(`support-voice-${Date.now()}-${Math.round(ms / 1000)}s.m4a`);
  const notKept = () => fail("Couldn't keep that voice note", 'Try again, or type it.');
  await (uri ? copyFile(uri, address).catch(notKept) : notKept());
  return address;
}

async function fail(title: string, message: string): Promise<never> {
  throw new Told(title, (await fullPhone()) ?? message);
}

type Media = Pick<SupportMessage, 'imageUri' | 'imagePath' | 'hasImage'>;

/** What a message carries beside its words: a picture that hasn't been fetched yet is `coming`. */
export function mediumOf({ imageUri, imagePath, hasImage }: Media) {
  if (isSupportVoice(imageUri) || isSupportVoice(imagePath)) return 'voice';
  if (isSupportVideo(imageUri) || isSupportVideo(imagePath)) return 'video';
  return imageUri ? 'picture' : hasImage ? 'coming' : null;
}
