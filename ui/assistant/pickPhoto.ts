import { say } from '@/lib/assistant/chat';
import { choose } from '@/lib/device/dialogs';
import { choosePhoto, takePhoto, type NoPhoto, type Photo } from '@/lib/device/photos';
import { trySave } from '@/ui/trySave';

const CHOICES = ['Take a photo', 'Choose from photos', { label: 'Cancel', style: 'cancel' }] as const;
const QUALITY = 0.4;

const NO_PHOTO: Record<Exclude<NoPhoto, 'cancelled'>, string> = {
  refused: "The camera is switched off for Tavrel. Turn it on in your phone's settings and try again.",
  failed: "I couldn't get that photo. Try again, or choose another one.",
};

/** Asks for a photo; null where there is none. The assistant says what went wrong. */
export async function pickPhoto(): Promise<Photo | null> {
  const from = await choose('Add a photo', '', CHOICES);
  if (from === 'Cancel') return null;
  const picked = await (from === 'Take a photo' ? takePhoto : choosePhoto)(QUALITY).catch(() => 'failed' as const);
  if (typeof picked === 'object') return picked;
  if (picked !== 'cancelled') await trySave(() => say(NO_PHOTO[picked]));
  return null;
}
