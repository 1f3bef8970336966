import { tell, type Words } from '@/lib/device/dialogs';
import { chooseFramed, type Frame } from '@/lib/device/photos';

export const LOGO: Frame = { width: 512, height: 512, most: 2_000_000 };
export const BANNER: Frame = { width: 1600, height: 500, most: 2_500_000 };

/** Lets the farmer choose a picture for the invoices; null where there is none, and why has been said. */
export async function pickPicture(frame: Frame) {
  const picked = await chooseFramed(frame);
  if (typeof picked === 'string') {
    if (picked !== 'cancelled') await tell(...NO_PICTURE[picked]);
    return null;
  }
  if (picked.address.length <= frame.most) return picked.address;
  await tell('Still a big one', 'Pick it again and crop in a bit tighter — the cropped part is what gets used.');
  return null;
}

const NO_PICTURE: Record<'refused' | 'failed', Words> = {
  refused: ['Photos are switched off', "Turn them on for Tavrel in your phone's settings."],
  failed: ["That picture didn't open", 'Try another one.'],
};
