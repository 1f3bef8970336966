import { keepPhoto, keepVideo, VIDEO_SECONDS } from '@/lib/account/support/media';
import { choose, Told } from '@/lib/device/dialogs';
import { choosePhoto, takePhoto, type NoPhoto } from '@/lib/device/photos';
import { chooseVideo, takeVideo } from '@/lib/device/videos';

const CHOICES = [
  'Choose a photo',
  'Take a photo',
  'Choose a video',
  'Record a video',
  { label: 'Cancel', style: 'cancel' },
] as const;
const QUALITY = 0.5;

/** Asks for a photo or video and keeps it. Gives its address, or null where there is none. What went wrong is `Told`. */
export async function pickMedia(): Promise<string | null> {
  const from = await choose(
    'Add a photo or video',
    'A screenshot or a short video of the problem helps us most.',
    CHOICES,
  );
  switch (from) {
    case 'Choose a photo':
      return keepIf(await choosePhoto(QUALITY), keepPhoto, 'photo');
    case 'Take a photo':
      return keepIf(await takePhoto(QUALITY), keepPhoto, 'photo');
    case 'Choose a video':
      return keepIf(await chooseVideo(VIDEO_SECONDS), keepVideo, 'video');
    case 'Record a video':
      return keepIf(await takeVideo(VIDEO_SECONDS), keepVideo, 'video');
    default:
      return null;
  }
}

async function keepIf<Picked extends object>(
  picked: Picked | NoPhoto,
  keep: (picked: Picked) => Promise<string>,
  what: string,
) {
  if (typeof picked === 'object') return keep(picked);
  if (picked === 'cancelled') return null;
  throw picked === 'refused'
    ? new Told('Camera is off', "Turn the camera on for Tavrel in your phone's settings, then try again.")
    : new Told(`Couldn't add that ${what}`, 'Try again, or choose another one.');
}
