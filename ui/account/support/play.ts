import { tell } from '@/lib/device/dialogs';
import { openPage } from '@/lib/device/links';
import { supportVideoLink } from '@/lib/link/support';

/** Where a sound or film that the service host keeps can be played; null where it can't now, and the farmer was told. */
export async function linkTo(path: string) {
  const link = await supportVideoLink(path).catch(() => null);
  if (!link) await tell("Can't play it right now", 'It needs signal. Try again in a minute.');
  return link;
}

/** Shows a message's video; one that is still on its way has no path yet. */
export async function play(path: string | null) {
  if (!path) return tell('Still sending', "The video plays here once it's gone. Keep Tavrel open with signal.");
  const link = await linkTo(path);
  if (link) await openPage(link);
}
