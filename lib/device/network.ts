import { addNetworkStateListener, getIpAddressAsync, getNetworkStateAsync, type NetworkStateType } from 'expo-network';
import { Platform } from 'react-native';
import { watched } from '@/lib/base/watched';

/**
 * Whether the phone says that it has no connection at all. One that has may still reach nobody, as on a weigh head's
 * own Wi-Fi; and a computer without a network still reaches itself.
 */
export const isOffline = () =>
  getNetworkStateAsync()
    .then(({ isConnected }) => isConnected === false)
    .catch(() => false);

/**
 * The phone's address on its own network; null where it has none. A browser doesn't know it: there the package asks a
 * stranger's service for the public one.
 */
export const ipAddress = async () => {
  if (Platform.OS === 'web') return null;
  const address = await getIpAddressAsync().catch(() => null);
  return address === '0.0.0.0' ? null : address || null;
};

const found = watched(0);
let following = false;

/** Calls the listener whenever the phone has found a way to the internet, or another one, until the function that it gives is called. */
export function onSignal(listener: () => void) {
  if (!following) follow();
  following = true;
  return found.listen(listener);
}

/** For good: an iPhone whose last listener is gone never tells anybody again. */
function follow() {
  let way: NetworkStateType | undefined; // Android tells of each change in the signal's strength too
  addNetworkStateListener(({ isInternetReachable, type }) => {
    const last = way;
    way = isInternetReachable ? type : undefined;
    if (way && way !== last) found.set(found.get() + 1);
  });
}
