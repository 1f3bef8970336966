import { choose } from '@/lib/device/dialogs';
import { onApple } from './onApple';
import { findOnWifi } from './scaleLink';

const HOW_TO = `On the TW-3: Settings › Device Settings › WiFi, tick Enable Hotspot. Set Send to "on ID recorded". Pair the wand to the TW-3.`;
const JOIN = `Settings › Wi-Fi, join the TW-3's network, then come back and tap Find it.`;

/** Says how to join a weigh head's own Wi-Fi, then looks for the head there; null when the farmer thinks better of it. */
export async function askAndFind() {
  const words = `${HOW_TO}\n\nOn this ${onApple() ? 'iPhone' : 'phone'}: ${JOIN}`;
  const pressed = await choose('Gallagher TW-3 on WiFi', words, [{ label: 'Cancel', style: 'cancel' }, 'Find it']);
  return pressed === 'Find it' ? findOnWifi() : null;
}
