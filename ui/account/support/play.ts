import { tell } from '@/lib/device/dialogs';
import { openPage } from '@/lib/device/links';
import { supportVideoLink } from '@/lib/link/support/support';
import type { SupportMessage } from '@/lib/store/talk/support';

/** Where a sound or film that the service host keeps can be played; null where it can't now, and the farmer was told. */
export async function linkTo(path: string) {
  const link = await supportVideoLink(path).catch(() => null);
  if (!link) await tell("Can't play it right now", 'It needs signal. Try again in a minute.');
  return link;
}

/** Shows a message's video. One that isn't with the service host has no path yet. */
export async function play({ imagePath: path, sent }: Pick<SupportMessage, 'imagePath' | 'sent'>) {
  if (sent < 0) return tell("It hasn't gone", 'The video plays here once it has. Press “Try again” under it.');
  if (!path) return tell('Still sending', "The video plays here once it's gone. Keep Tavrel open with signal.");
  const link = await linkTo(path);
  if (link) await openPage(link);
}
