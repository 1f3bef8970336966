import { addNetworkStateListener, getNetworkStateAsync, type NetworkStateType } from 'expo-network';

/**
 * Whether the phone says that it has no connection at all. One that has may still reach nobody, as on a weigh head's
 * own Wi-Fi; and a computer without a network still reaches itself.
 */
export const isOffline = () =>
  getNetworkStateAsync()
    .then(({ isConnected }) => isConnected === false)
    .catch(() => false);

/**
 * Calls the listener whenever the phone has found a way to the internet, or another one. It can't be taken back: an
 * iPhone whose last listener is gone never tells anybody again.
 */
export function onSignal(listener: () => void) {
  let way: NetworkStateType | undefined; // Android tells of each change in the signal's strength too
  addNetworkStateListener(({ isInternetReachable, type }) => {
    const last = way;
    way = isInternetReachable ? type : undefined;
    if (way && way !== last) listener();
  });
}
