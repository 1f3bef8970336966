import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network';

/**
 * Whether the phone says that it has no connection at all. One that has may still reach nobody, as on a weigh head's
 * own Wi-Fi; and a computer without a network still reaches itself.
 */
export const isOffline = () =>
  getNetworkStateAsync()
    .then(({ isConnected }) => isConnected === false)
    .catch(() => false);

/**
 * Calls the listener whenever a connection is there or has changed. It can't be taken back: an iPhone's monitor, once
 * its last listener is gone, never tells anybody again.
 */
export function onSignal(listener: () => void) {
  addNetworkStateListener(({ isConnected }) => {
    if (isConnected) listener();
  });
}
