import { choose } from '@/lib/device/dialogs';
import { onApple } from '@/lib/weighing/onApple';
import { findOnWifi } from './scaleLink';

const HOW_TO = `On the TW-3: Settings › Device Settings › WiFi, tick Enable Hotspot. Set Send to "on ID recorded". Pair the wand to the TW-3.`;
const ON_APPLE = `On this iPhone: Settings › Wi-Fi, join the TW-3's network, then come back and tap Find it.`;
// Android asks whether to stay on a network without internet, and otherwise looks for the head over mobile data.
const ELSEWHERE = `On this phone: Settings › Wi-Fi, join the TW-3's network, and stay on it when asked, though it has no internet. Then come back and tap Find it.`;

/** Says how to join a weigh head's own Wi-Fi, then looks for the head there; null when the farmer thinks better of it. */
export async function askAndFind() {
  const words = `${HOW_TO}\n\n${onApple() ? ON_APPLE : ELSEWHERE}`;
  const pressed = await choose('Gallagher TW-3 on WiFi', words, [{ label: 'Cancel', style: 'cancel' }, 'Find it']);
  return pressed === 'Find it' ? findOnWifi() : null;
}
