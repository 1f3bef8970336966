import { Platform } from 'react-native';
import TcpSocket from 'react-native-tcp-socket';
import { ipAddress } from './network';
import { tavrelNet, type TavrelNet } from './tavrelNet';

/**
 * Connections on the phone's own Wi-Fi; null where there can be none. They are never tied to its `interface`: on Android
 * that ties the whole app to a network without internet, and nothing else gets through until it is started anew. An
 * iPhone counts `connectTimeout` in whole seconds: anything below a second fails at once.
 */
export const net: TavrelNet | null = tavrelNet({
  dial: (host, port, connectTimeout) => TcpSocket.createConnection({ host, port, connectTimeout }, () => {}),
  address: ipAddress,
  lanes: Platform.OS === 'android' ? 2 : 6, // Android has two threads for all connections
});
