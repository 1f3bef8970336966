import { build } from '@/lib/device/build';
import { choose, tell } from '@/lib/device/dialogs';
import { openBluetoothSettings } from '@/lib/device/links';
import { onApple } from '@/lib/weighing/onApple';

const TITLE = 'Pair your wand';

/** Sends the farmer to where the wand is paired, and says what to do there. */
export async function pairWand() {
  if (build.osLevel === 'web')
    return tell(
      TITLE,
      'Open the Bluetooth settings of this phone or computer, and pair your wand there as a new device.',
    );
  const what = onApple()
    ? 'Settings opens on Tavrel. Tap ‹ Settings at the top left, then Bluetooth, and tap your wand under Other Devices.'
    : 'The Bluetooth settings open. Pair a new device there, and tap your wand when it appears.';
  const pressed = await choose(TITLE, what, [{ label: 'Cancel', style: 'cancel' }, 'Open Settings']);
  if (pressed === 'Open Settings') await openBluetoothSettings();
}
