import { watched } from '@/lib/base/watched';
import { onSignal } from '@/lib/device/network';

const found = watched(0);
let following = false;

/** Calls the listener whenever the phone has found a way to the internet, until the function that it gives is called. */
export function followSignal(listener: () => void) {
  if (!following) onSignal(() => found.set(found.get() + 1));
  following = true;
  return found.listen(listener);
}
